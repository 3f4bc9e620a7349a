/*
 * Starts the server where it is needed, builds the client and shows it, or shows the client for a
 * start that is running already. Options are checked and a browser is looked up before start()
 * claims the note. Whoever gets the claim prepares the server, builds, and only then writes the
 * note that other starts wait for. With a display the process ends with the client; without one it
 * stays until it is told to end.
 */
import { spawn } from 'node:child_process';
import { createRequire } from 'node:module';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';
import { HOW_TO_LOG_IN } from '../server/index';
import { browserOrExit } from './browser';
import { PORT, startOwnServer } from './own-server';
import { claim, noteRunning, type Server } from './running';
import { settingsOrExit } from './settings';

const OWN_SERVER = `http://127.0.0.1:${PORT}`;
const LANGUAGES = ['zh', 'en'];
const PARENT_CHECK_MS = 1000;
const root = fileURLToPath(new URL('..', import.meta.url));
const dataFolder = join(root, '.data');
const runningNote = join(dataFolder, 'running.json');

/**
 * Only on Linux is a missing display considered; there, X11 or Wayland has to have set its
 * variable.
 */
const hasDisplay =
  process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);

function fail(message: string): never {
  console.error(message);
  process.exit(1);
}

function readOptions() {
  try {
    // parseArgs is strict by default: an unknown option or a stray word throws, and the catch
    // below turns that into the line on usage.
    const { values } = parseArgs({
      options: {
        server: { type: 'string' },
        language: { type: 'string' },
        electron: { type: 'boolean', default: false },
      },
    });
    const settings = settingsOrExit();
    const named = (values.server ?? settings.server).replace(/\/+$/, '');
    // An empty server stands for the one that this process starts itself. That happens only when
    // the address comes from the settings; given with --server, the same address means a server
    // that is expected to run already.
    const isOwn = values.server === undefined && named === OWN_SERVER;
    return { ...values, server: isOwn ? '' : named };
  } catch {
    return fail(
      'npm start takes only -- --server https://im.example.org, --language en and --electron',
    );
  }
}

const options = readOptions();
if (options.server && !/^https?:\/\/[^/]+$/.test(options.server)) {
  fail(`A server has an address without a path, such as https://im.example.org: ${options.server}`);
}
if (options.language && !LANGUAGES.includes(options.language)) {
  fail(`--language takes ${LANGUAGES.join(' or ')}`);
}
// With a server elsewhere, the window is the only thing to offer. The own server is still of use
// without a display, since a browser can reach it through a tunnel.
if (options.server && !hasDisplay) fail('There is no display here for the client’s window.');
if (hasDisplay && !options.electron) process.env.PELLIN_BROWSER = browserOrExit();

/**
 * Calls `end` once, when the process is to end. `isToldByTerminal`: the terminal has told the
 * client's process as well.
 */
function onEnd(end: (isToldByTerminal: boolean) => void): void {
  // Several causes can come together, such as Ctrl+C and then the loss of the parent; the flag
  // lets the first one count.
  let isEnding = false;
  const endOnce = (isToldByTerminal: boolean) => {
    if (!isEnding) end(isToldByTerminal);
    isEnding = true;
  };
  // A terminal sends these two to its whole foreground group, the client included, while SIGTERM
  // may reach this process alone. Having a handler also stops Node from ending at once, which
  // leaves time for the client to end first.
  for (const signal of ['SIGINT', 'SIGHUP']) process.on(signal, () => endOnce(true));
  process.on('SIGTERM', () => endOnce(false));
  // Ending npm ends only the shell between npm and this process, so a new parent means the end.
  const parent = process.ppid;
  // Node has no event for the loss of a parent, so the id is compared once a second.
  setInterval(() => process.ppid !== parent && endOnce(false), PARENT_CHECK_MS);
}

async function startLocalServer(): Promise<Server> {
  // The sample account has a password to type, but no phone to scan with.
  process.env.PELLIN_LOGIN_VIEW = 'password';
  const server = await startOwnServer({ dataFolder, keepRequests: false, colleagues: 1 });
  if (server.address !== OWN_SERVER) {
    console.log(
      `Port ${PORT} was taken: this folder’s server is at ${server.address}, and stays there.`,
    );
  }
  return server;
}

/** Shows the client's window, and ends with the client. */
function runClient({ address, spki }: Server): void {
  // Both ways run under this same Node program: Electron through its command-line script, the
  // other client as a plain script.
  const program = options.electron
    ? [createRequire(import.meta.url).resolve('electron/cli.js'), join(root, 'out/main.cjs')]
    : [join(root, 'out/main.desktop.cjs')];
  // Each server has a profile of its own, since a login at one is of no use at another.
  const profile = join(dataFolder, 'clients', new URL(address).host.replaceAll(':', '-'));
  const switches = [`--user-data-dir=${profile}`];
  // Chromium accepts a certificate that it can't verify if its key has this hash; other
  // certificates are still checked. A server named by an option comes without an spki, so it gets
  // no such switch.
  if (spki) switches.push(`--ignore-certificate-errors-spki-list=${spki}`);
  const client = spawn(process.execPath, [...program, ...switches], {
    stdio: 'inherit',
    env: { ...process.env, PELLIN_SERVER: address },
  });
  // The code is null when a signal has ended the client, and that counts as a normal end.
  client.once('exit', (code) => process.exit(code ?? 0));
  // If the terminal has told the client already, a second signal is needless. Either way this
  // process ends through the exit handler above, after the client.
  onEnd((isToldByTerminal) => isToldByTerminal || client.kill());
}

/** The server answers this machine only: a browser elsewhere reaches it through a tunnel. */
function howToOpen(address: string): string {
  // The tunnel has the same port at both ends, so the address printed here holds on the other
  // machine too.
  const { hostname: host, port } = new URL(address);
  return `There is no display here: open ${address} in a browser on this machine.
From another machine, keep this running there and open the same address:
  ssh -N -L ${port}:${host}:${port} ${hostname()}
To talk as two people, open it in a private window as well, and log in there as lisi.
Ctrl+C ends the server.`;
}

function showRunning(running: Server): void {
  const { address } = running;
  if (options.server && options.server !== address) {
    fail(`Pellin is running with ${address}. End it first, with Ctrl+C in its terminal.`);
  }
  console.log(`Pellin is running already, with ${address}`);
  if (options.language) console.log('It keeps its language until it is started anew.');
  // The same address leads to the same profile folder that the first client uses.
  if (hasDisplay) runClient(running);
}

async function start(): Promise<void> {
  // The callback runs only if another start holds the claim and is still building. The result is
  // undefined for the start that has to build.
  const running = await claim(runningNote, () =>
    console.log('Another npm start is building the client. This one waits for it …'),
  );
  if (running) return showRunning(running);

  console.log('Building the client …');
  const server = options.server ? { address: options.server } : await startLocalServer();
  process.env.PELLIN_SERVER = server.address;
  if (options.language) process.env.PELLIN_LANGUAGE = options.language;
  // Imported only now, so that the server and language are in the environment before any code of
  // the build runs, even code that runs on loading.
  const { buildAll } = await import('./build');
  await buildAll();
  // This releases the starts that wait, so it has to come after the build: they run its output
  // straight away.
  noteRunning(runningNote, server);

  if (!options.server) console.log(`\n${HOW_TO_LOG_IN}\n`);
  if (!hasDisplay) {
    console.log(howToOpen(server.address));
    // There is no client whose end could be awaited, so a signal ends the process directly. Until
    // then, the server and the timer in onEnd keep it alive.
    onEnd(() => process.exit(0));
    return;
  }
  if (!options.server) {
    console.log(
      `To talk as two people, open ${server.address} in a browser, and log in there as lisi.`,
    );
  }
  console.log('Closing the window only hides it: npm start shows it again, Ctrl+C here ends it.');
  runClient(server);
}

await start();

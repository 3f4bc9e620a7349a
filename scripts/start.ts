import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';
import { HOW_TO_LOG_IN, type RunningServer, startServer } from '../server/index';
import { findBrowser } from './browser';

const PORT = 8400;
const root = fileURLToPath(new URL('..', import.meta.url));

const { values: options } = parseArgs({
  options: {
    server: { type: 'string' },
    electron: { type: 'boolean', default: false },
  },
});

if (options.server && !/^https?:\/\/[^/]+$/.test(options.server)) {
  console.error('--server takes an address without a path, such as https://im.example.org');
  process.exit(1);
}

/** True when a client of this source tree runs already: its server hands out our own page. */
async function isRunning(): Promise<boolean> {
  const page = join(root, 'out/dist/index.html');
  if (!existsSync(page)) return false;
  const served = await fetch(`http://127.0.0.1:${PORT}/`).catch(() => undefined);
  return served !== undefined && (await served.text()) === readFileSync(page, 'utf8');
}

async function startLocalServer(): Promise<RunningServer> {
  const settings = { dataFolder: join(root, '.data'), keepRequests: false };
  // The port may belong to another program: the client is built for whichever we get.
  return startServer({ ...settings, port: PORT }).catch(() => startServer(settings));
}

function openClient(spki?: string): ChildProcess {
  const program = options.electron
    ? [createRequire(import.meta.url).resolve('electron/cli.js'), join(root, 'out/main.cjs')]
    : [join(root, 'out/main.desktop.cjs')];
  const trust = spki ? [`--ignore-certificate-errors-spki-list=${spki}`] : [];
  const env = options.electron ? process.env : { ...process.env, PELLIN_BROWSER: findBrowser() };
  return spawn(process.execPath, [...program, ...trust], { stdio: 'inherit', env });
}

const hasDisplay =
  process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);

async function start(): Promise<void> {
  if (!options.server && (await isRunning())) {
    console.log(`Pellin is running already, at http://127.0.0.1:${PORT}`);
    if (hasDisplay) openClient();
    return;
  }
  const server = options.server ? undefined : await startLocalServer();
  const address = server?.address ?? options.server ?? '';
  process.env.PELLIN_SERVER = address;
  // The sample account has a password to type, but no phone to scan with.
  if (server) process.env.PELLIN_LOGIN_VIEW = 'password';
  const { buildAll } = await import('./build');
  await buildAll();

  if (server) console.log(HOW_TO_LOG_IN);
  const stop = async (code: number) => {
    await server?.close();
    process.exit(code);
  };
  if (!hasDisplay) {
    console.log(`There is no display here. Open ${address} in any browser.`);
    for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => stop(0));
    return;
  }
  const client = openClient(server?.spki);
  client.once('exit', (code) => stop(code ?? 0));
  // Ctrl+C reaches the client by itself; the server stays until the client has said goodbye.
  process.on('SIGINT', () => {});
  process.once('SIGTERM', () => client.kill());
}

await start();

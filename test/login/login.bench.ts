import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'esbuild';
import type { Page } from 'playwright-core';
import type { Bench } from '../../scripts/bench';
import { buildAll } from '../../scripts/build';
import { root } from '../../scripts/build/bundle';
import { SAMPLE, startServer } from '../../server/index';
import { type LaunchOptions, launch } from '../tools/launch';
import { FRAME, MAIN_PAGE } from '../tools/login-screen';
import { openLongLine } from '../tools/long-line';
import { timeToElement } from '../tools/measure';

const ROUNDS = 5;
/** How many times slower than this machine a weak one is. */
const SLOWER = 4;
/** While people read and type, before they click. */
const TYPING_MS = 4000;
/** The longest that a login may take on the weak machine until the conversations show. */
const ACCEPTABLE_MS = 850;
/** There and back, as between two cities. */
const FAR_MS = 50;
/**
 * How often a login has to wait for the server, since each step needs the one before: three questions of the form; a
 * connection to each address, and another one to the fastest, each with its greeting and certificate; the logon; the
 * user's own record and its picture; two pages of the list; the people in it and their organisations.
 */
const STEPS = 3 + 3 + 3 + 1 + 2 + 2 + 2;
const CONVERSATION = '.im-session-list li';
const USERNAME = 'input[name=username]';
const LOG_IN = '.login-view .kv-button--primary';

/**
 * The least that any login needs, as a yardstick: a form, three requests, and something to show.
 */
const bareForm = (address: string) => `<!doctype html><title>Form</title>
<form><input name="username" autofocus><input name="password" type="password"><button>OK</button></form>
<script>
  document.forms[0].onsubmit = async (event) => {
    event.preventDefault();
    const body = new URLSearchParams(new FormData(event.target));
    for (const step of ['getWay', 'verifyAccounts', 'getToken']) {
      await (await fetch('${address}/v2/login/' + step, { method: 'POST', body })).text();
    }
    document.body.append(Object.assign(document.createElement('main'), { textContent: 'Welcome' }));
  };
</script>`;

/** A program that shows one page, on the same layer as the client. */
async function buildBareProgram(folder: string, html: string): Promise<string> {
  const page = join(folder, 'form.html');
  writeFileSync(page, html);
  const program = join(folder, 'bare.cjs');
  await build({
    stdin: {
      contents: `import { app, BrowserWindow } from 'electron';
        app.whenReady().then(() => new BrowserWindow().loadFile(${JSON.stringify(page)}));`,
      resolveDir: root,
    },
    bundle: true,
    platform: 'node',
    alias: { electron: join(root, 'desktop/index.ts') },
    inject: [join(root, 'desktop/run.ts')],
    outfile: program,
    logLevel: 'warning',
  });
  return program;
}

interface Way {
  /** Absent for the client itself. */
  program?: string;
  page: string;
  button: string;
  /** The element that shows that the login is done. */
  inside: string;
}

/** In milliseconds. */
interface Times {
  /** From the program's start until somebody can type. */
  form: number;
  /** From the click on "log in" until the inside is on the screen. */
  inside: number;
}

async function logIn(spki: string, way: Way): Promise<Times> {
  const { program, page: address, button, inside } = way;
  const start = Date.now();
  const client = await launch({ program, spki });
  try {
    const page: Page = await client.page(address);
    const ready = await page.waitForFunction(
      (field) => document.activeElement?.matches(field) && Date.now(),
      USERNAME,
    );
    const form = Number(await ready.jsonValue()) - start;
    await page.fill(USERNAME, SAMPLE.account);
    await page.fill('input[name=password]', SAMPLE.password);
    return { form, inside: await timeToElement(page, () => page.click(button), inside) };
  } finally {
    await client.close();
  }
}

/** From the click until the conversations are there, on a processor that is so many times slower. */
async function timeToConversations(options: LaunchOptions, slower = 1): Promise<number> {
  const client = await launch(options);
  try {
    const page = await client.page(MAIN_PAGE);
    await page.waitForSelector(USERNAME);
    const devtools = await page.context().newCDPSession(page);
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: slower });
    await page.waitForTimeout(TYPING_MS);
    await page.fill(USERNAME, SAMPLE.account);
    await page.fill('input[name=password]', SAMPLE.password);
    return await timeToElement(page, () => page.click(LOG_IN), CONVERSATION);
  } finally {
    await client.close();
  }
}

const bench: Bench = async () => {
  const server = await startServer({ keepRequests: false });
  Object.assign(process.env, { PELLIN_SERVER: server.address, PELLIN_LOGIN_VIEW: 'password' });
  await buildAll();
  const folder = mkdtempSync(join(tmpdir(), 'bare-program-'));
  const program = await buildBareProgram(folder, bareForm(server.address));

  const client = { page: MAIN_PAGE, button: LOG_IN, inside: FRAME };
  const bare = { program, page: 'form.html', button: 'button', inside: 'main' };
  const own: Times[] = [];
  const yardstick: Times[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    own.push(await logIn(server.spki, client));
    yardstick.push(await logIn(server.spki, bare));
  }
  const line = await openLongLine(server, FAR_MS);
  const { spki } = server;
  const slow: number[] = [];
  const far: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    slow.push(await timeToConversations({ spki }, SLOWER));
    far.push(await timeToConversations({ spki, args: line.args }));
  }
  line.close();
  await server.close();
  rmSync(folder, { recursive: true });
  const compare = (name: keyof Times) => ({
    measured: Math.min(...own.map((times) => times[name])),
    yardstick: Math.min(...yardstick.map((times) => times[name])),
    unit: 'ms',
  });
  return [
    {
      name: 'program’s start to the login form, beside a bare form',
      ...compare('form'),
      atMost: 1.5,
    },
    { name: 'click to main frame, beside three requests', ...compare('inside'), atMost: 6 },
    {
      name: 'click to the list of conversations, on a processor four times slower',
      measured: Math.min(...slow),
      yardstick: ACCEPTABLE_MS,
      unit: 'ms',
      atMost: 1,
    },
    {
      name: `click to the list of conversations with ${FAR_MS} ms to the server, beside its ${STEPS} steps`,
      measured: Math.min(...far),
      yardstick: STEPS * FAR_MS,
      unit: 'ms',
      atMost: 1.4,
    },
  ];
};

export default bench;

import { type ChildProcess, fork } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright-core';
import type { DoorActions } from '../../desktop/door';
import { findBrowser } from '../../scripts/browser';
import { removeFolder } from './remove-folder';

const program = fileURLToPath(new URL('../../out/main.desktop.cjs', import.meta.url));

// A busy machine needs long for what takes a moment elsewhere.
const START_PATIENCE_MS = 60_000;
const END_PATIENCE_MS = 20_000;

export interface LaunchOptions {
  /** "windows 10.0.19045", "mac", "linux": whose branches the host takes. */
  system?: string;
  /** Certificate of the local server, as its hash. */
  spki?: string;
  /** Keeps the user's folders of an earlier client: its `home`. */
  home?: string;
  args?: string[];
  env?: Record<string, string>;
  /** Another program than the built host. */
  program?: string;
}

/** What tests can do as the user and the system: see `desktop/door.ts`. */
type Door = {
  [Name in keyof DoorActions]: (
    ...args: Parameters<DoorActions[Name]>
  ) => Promise<Awaited<ReturnType<DoorActions[Name]>>>;
};

export interface Client extends Door {
  readonly process: ChildProcess;
  /** Folder that stands for the user's own. */
  readonly home: string;
  /** The page of the first window whose address holds the text. */
  page(address: string): Promise<Page>;
  /** Ends the host with its browser, and removes the user's folders. */
  close(): Promise<void>;
  /** As `close`, but leaves the folders to the next client. */
  leave(): Promise<void>;
}

interface Answer {
  value?: unknown;
  error?: string;
}

async function until<Value>(what: string, look: () => Value | undefined): Promise<Value> {
  const end = Date.now() + START_PATIENCE_MS;
  while (Date.now() < end) {
    const found = look();
    if (found !== undefined) return found;
    await wait(20);
  }
  throw new Error(`Waited in vain for ${what}`);
}

function makeDoor(child: ChildProcess): Door {
  const waiting = new Map<number, (answer: Answer) => void>();
  let lastId = 0;
  child.on('message', (answer: Answer & { id: number }) => {
    waiting.get(answer.id)?.(answer);
    waiting.delete(answer.id);
  });
  child.once('exit', () => {
    for (const answer of waiting.values()) answer({});
  });
  const call = (name: string, args: unknown[]) =>
    new Promise((resolve, reject) => {
      const id = ++lastId;
      waiting.set(id, ({ value, error }) => (error ? reject(new Error(error)) : resolve(value)));
      child.send({ id, name, args }, (failure) => failure && reject(failure));
    });
  return new Proxy({} as Door, {
    get: (_door, name) =>
      name === 'then' ? undefined : (...args: unknown[]) => call(String(name), args),
  });
}

/** Starts the real host in a Chromium without a display, with folders of its own. */
export async function launch(options: LaunchOptions = {}): Promise<Client> {
  const home = options.home ?? mkdtempSync(join(tmpdir(), 'pellin-test-'));
  const config = join(home, '.config');
  const portFile = join(config, 'pellin/Browser/DevToolsActivePort');
  // A killed client leaves this file. Its port may still answer, until its browser has ended.
  rmSync(portFile, { force: true });
  const trust = options.spki ? [`--ignore-certificate-errors-spki-list=${options.spki}`] : [];
  const args = ['--remote-debugging-port=0', ...trust, ...(options.args ?? [])];
  const child = fork(options.program ?? program, args, {
    execArgv: [],
    env: {
      ...process.env,
      HOME: home,
      XDG_CONFIG_HOME: config,
      XDG_DATA_HOME: join(home, '.local/share'),
      XDG_RUNTIME_DIR: home,
      PELLIN_BROWSER: findBrowser(),
      PELLIN_HEADLESS: '1',
      PELLIN_DOOR: '1',
      ...(options.system && { PELLIN_SYSTEM: options.system }),
      ...options.env,
    },
  });
  const ended = new Promise<void>((resolve) => child.once('exit', () => resolve()));
  const door = makeDoor(child);
  let browser: Promise<Browser> | undefined;

  async function connect(): Promise<Browser> {
    const end = Date.now() + START_PATIENCE_MS;
    for (;;) {
      if (child.exitCode !== null) throw new Error(`The host ended with code ${child.exitCode}`);
      const port = readPort(portFile);
      const options = { noDefaults: true };
      const connected = port && chromium.connectOverCDP(`http://127.0.0.1:${port}`, options);
      const browser = await (connected || Promise.resolve()).catch(() => undefined);
      if (browser) return browser;
      if (Date.now() > end) throw new Error('Waited in vain for the browser');
      await wait(20);
    }
  }

  async function leave(): Promise<void> {
    await (await browser?.catch(() => undefined))?.close();
    if (child.exitCode === null && child.connected) door.exit().catch(() => {});
    const timer = setTimeout(() => child.kill('SIGKILL'), END_PATIENCE_MS);
    await ended;
    clearTimeout(timer);
  }

  const own = {
    process: child,
    home,
    async page(address: string): Promise<Page> {
      browser ??= connect();
      const pages = (await browser).contexts().flatMap((context) => context.pages());
      const context = (await browser).contexts()[0];
      const isMeant = (page: Page) => page.url().includes(address);
      const found = pages.find(isMeant);
      if (found || !context) return found as Page;
      return until(`a page at ${address}`, () => context.pages().find(isMeant));
    },
    leave,
    async close(): Promise<void> {
      await leave();
      await removeFolder(home);
    },
  };
  return new Proxy(own as unknown as Client, {
    get: (target, name) => (name in target ? Reflect.get(target, name) : Reflect.get(door, name)),
  });
}

function readPort(file: string): string | undefined {
  try {
    return readFileSync(file, 'utf8').split('\n')[0];
  } catch {
    return undefined;
  }
}

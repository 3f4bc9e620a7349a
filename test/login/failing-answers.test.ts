/*
 * Checks that the client recovers when answers fail. Three undisturbed logins show what it knows
 * each time and which requests it makes; then each of these requests fails once in a login of its
 * own, which must end with the same knowledge. Further tests let answers fail after a lost
 * connection, and check by which rules a file is sent. The logins of the first two tests share one
 * browser, but each gets its own server and its own copy of a prepared world, so they can run side
 * by side.
 */
import { cpSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { type Browser, chromium, type Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { findBrowser } from '../../scripts/browser';
import {
  type ReceivedRequest,
  type RunningServer,
  SAMPLE,
  startServer,
  status,
} from '../../server/index';
import { corpConfigOf } from '../../server/world/corp-config';
import { inGroup } from '../../server/world/messages';
import { hurry } from '../tools/hurry';
import { logIn } from '../tools/login-screen';
import { removeFolder } from '../tools/remove-folder';
import { openWriters, type Writer } from '../tools/two-people';

/** `FAILING=2008,im/user/config npx vitest run test/login/failing-answers.test.ts` tries only these. */
const ONLY = process.env.FAILING?.split(',');
/** So many log in side by side. */
const LANES = 6;
/**
 * With no request for this long, the client counts as done.
 */
const QUIET_MS = 4000;
/**
 * Whatever still differs after this time is reported as missing.
 */
const SETTLED_WITHIN_MS = 25_000;

const LOGON = '1000';
const HEARTBEAT = '100';
/** The browser itself asks for the pictures that it shows. */
const PICTURES = ['file/content', 'fed/drawings'];

let browser: Browser;
let folder: string;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'pellin-failing-'));
  // The sample's messages are some minutes old. Here all find the same ones.
  await (await startServer({ dataFolder: join(folder, 'world') })).close();
  browser = await chromium.launch({ executablePath: findBrowser() });
  // Vitest calls the function that `beforeAll` returns once the tests are over.
  return async () => {
    await browser.close();
    removeFolder(folder);
  };
});

/** What the client knows, by its place in the stores. */
type Known = Record<string, string>;

/** Runs in the page. */
function know(): Known {
  // Flattens the stores into one text per place: a `name` in the first entry of a list kept under
  // `g1` in `groupMembers` ends up at "im group groupMembers g1 0 name". Playwright sends the
  // source of this function to the page, so it must not use anything from outside itself.
  const known: Known = {};
  // Holds just the objects on the way down to the current one. That stops a cycle, while an object
  // reached by two separate ways is still noted at both places.
  const above = new Set<unknown>();
  // A Map or Set would look empty to `Object.entries`, so its own `entries` are used.
  const entriesOf = (value: object) =>
    Array.isArray(value) || !('entries' in value) || typeof value.entries !== 'function'
      ? Object.entries(value)
      : value.entries();
  const note = (value: unknown, place: string): void => {
    if (typeof value === 'function' || value instanceof Node || above.has(value)) return;
    // An address that comes with its conversation is never asked for, and isn't kept there. The picture is shown.
    if (place === 'main userInfo avatarInfo') return;
    if (typeof value !== 'object' || value === null || value instanceof RegExp) {
      // Null and undefined become empty texts, which `sameIn` drops. The origin is cut out because
      // every login has another server and thus another address.
      known[place] = String(value ?? '').replaceAll(location.origin, '');
      return;
    }
    above.add(value);
    for (const [key, entry] of entriesOf(value)) note(entry, `${place} ${key}`);
    above.delete(value);
  };
  note(globalThis.__zxMainStore__?.state, 'main');
  note(globalThis.__zxImStore__?.state, 'im');
  // Pictures with the same `alt` share a place, where the last one counts.
  for (const { alt, src } of document.querySelectorAll<HTMLImageElement>('img.ulogo'))
    note(src, `picture of ${alt}`);
  return known;
}

let logins = 0;

/** Logs in at a server that nobody else uses. Answers what `use` does. */
async function atLogin<Value>(
  use: (page: Page, server: RunningServer) => Promise<Value>,
  prepare = (_: RunningServer): void => {},
): Promise<Value> {
  // Counted before the first `await`, so logins that start together still get different folders.
  logins += 1;
  const dataFolder = join(folder, String(logins));
  cpSync(join(folder, 'world'), dataFolder, { recursive: true });
  const server = await startServer({ dataFolder });
  const context = await browser.newContext();
  try {
    const page = await context.newPage();
    await page.goto(server.address);
    // Until the page has set up these pauses the function gives undefined, and the wait goes on.
    // After that it changes them and ends, as the returned object is truthy.
    await page.waitForFunction(() => {
      const { pauses } = globalThis.__zxOverdue__ ?? {};
      return pauses && Object.assign(pauses, { first: 20, longest: 200 });
    });
    // Has to precede the login, or the request that is meant to fail could already be answered.
    prepare(server);
    await logIn(page);
    // Without `await` the `finally` block would close the page and the server while `use` is still
    // at work.
    return await use(page, server);
  } finally {
    await context.close();
    await server.close();
  }
}

const whereNothingFails = () =>
  atLogin(async (page, { requests }) => {
    while (Date.now() - (requests.at(-1)?.at ?? 0) < QUIET_MS) await sleep(100);
    const logon = requests.findIndex(({ name }) => name === LOGON);
    // Keeps what follows the logon. If there were none, the index would be -1 and the whole list
    // would stay.
    return { known: await page.evaluate(know), requests: requests.slice(logon + 1) };
  });

/** What is the same at each login, apart from what counts how often a row has changed. */
function sameIn([first = {}, ...others]: Known[]): [string, string][] {
  // A place counts when all logins agree: "5", "5" and "6" drop it, as does an empty text in the
  // first one.
  return Object.entries(first).filter(
    ([place, value]) =>
      value !== '' &&
      !place.endsWith(' sortWeight') &&
      others.every((known) => known[place] === value),
  );
}

/** The third request of a name may fail where the first does not. */
function numbered(requests: ReceivedRequest[]) {
  // Requests named a, b, a get the counts 0, 0, 1, so the second a can be told from the first.
  const counts = new Map<string, number>();
  return requests.map(({ name, via }) => {
    const before = counts.get(name) ?? 0;
    counts.set(name, before + 1);
    return { name, via, before };
  });
}

test('whichever answer fails once at the login, soon the client knows what it knows without', {
  timeout: 400_000,
}, async () => {
  const logins = await Promise.all([1, 2, 3].map(whereNothingFails));
  const expected = sameIn(logins.map(({ known }) => known));
  const requests = numbered(logins[0]?.requests ?? []).filter(({ name }) =>
    ONLY ? ONLY.includes(name) : !PICTURES.includes(name),
  );
  expect(requests.length).toBeGreaterThan(0);

  const missing: Record<string, string[]> = {};
  async function fail({ name, via, before }: (typeof requests)[number]): Promise<void> {
    const left = atLogin(
      async (page) => {
        const end = Date.now() + SETTLED_WITHIN_MS;
        for (;;) {
          const known = await page.evaluate(know);
          // Only expected places are compared. Anything that the client knows beyond them doesn't
          // matter.
          const others = expected.filter(([place, value]) => known[place] !== value);
          if (others.length === 0 || Date.now() > end)
            return others.map(([place, value]) => `${place}: ${value}, not ${known[place]}`);
          await sleep(300);
        }
      },
      (server) => {
        // With a `before` of 2, two requests of this name get their usual answer and the third one
        // fails.
        server.pass(name, before);
        server.answerOnce(name, via === 'http' ? status(502) : { err_code: '500' });
      },
    );
    // A login that breaks down is a finding like any other. Thrown on, it would end the whole test
    // and hide the results of the other requests.
    const found = await left.catch((error) => [String(error)]);
    if (found.length > 0) missing[`${name}, after ${before}`] = found.slice(0, 10);
  }
  const lanes = Array.from({ length: LANES }, async () => {
    // The lanes take from one shared list. `shift` runs without a pause, so no request is tried
    // twice, and a slow login holds up just its own lane.
    for (let next = requests.shift(); next; next = requests.shift()) await fail(next);
  });
  await Promise.all(lanes);
  expect(missing).toEqual({});
});

/** So many requests tell that the client goes on asking for what fails. */
const MANY = 100;

test.each([
  ['the server refuses', { err_code: '10001002', err_msg: '没有权限' }],
  ['gets lost', undefined],
])(
  'after a break, whatever %s takes nothing away that is known',
  {
    timeout: 200_000,
  },
  async (_, refusal) => {
    await atLogin(async (page, server) => {
      const { requests } = server;
      // Ends when it is quiet or when the list has grown to `most`. A client that keeps asking
      // would never be quiet, so the limit is what ends the wait in that case.
      const untilQuiet = async (most = Number.POSITIVE_INFINITY) => {
        while (Date.now() - (requests.at(-1)?.at ?? 0) < QUIET_MS && requests.length < most)
          await sleep(100);
      };
      await untilQuiet();
      const expected = sameIn([await page.evaluate(know)]);
      await page.evaluate(hurry);
      const asked = requests.slice(requests.findIndex(({ name }) => name === LOGON) + 1);
      for (const { name, via } of asked.filter(({ name }) => name !== HEARTBEAT)) {
        const failure = via === 'http' ? status(502) : { err_code: '500' };
        // In the first case every answer is the refusal itself. In the second `refusal` is
        // undefined, and the failure that suits the way of the request takes its place.
        for (let times = 0; times < MANY; times += 1) server.answerOnce(name, refusal ?? failure);
      }
      // Set up before the links are cut, so that a quick return isn't missed.
      const isBack = server.next(LOGON);
      server.dropLinks();
      await isBack;
      // The limit counts from here: with 250 requests so far, the wait ends at 350 at the latest.
      await untilQuiet(requests.length + MANY);
      const known = await page.evaluate(know);
      // Places that end in "hasFailed" may change, since the answers do fail here.
      const changed = expected.filter(
        ([place, value]) => known[place] !== value && !place.endsWith(' hasFailed'),
      );
      expect(changed).toEqual([]);
    });
  },
);

test('a file waits for the organisation’s rules, and nothing else waits for the file', async () => {
  const server = await startServer();
  server.administrator.allowFilesOnDevices(SAMPLE.cid, false);
  const settings = 'im/user/config';
  for (let times = 0; times < MANY; times += 1) server.answerOnce(settings, status(502));
  const { browser: own, writers } = await openWriters(server, [SAMPLE.account]);
  const { page } = writers[0] as Writer;
  const group = [...server.world.groups.values()].find(({ members }) => members.has(SAMPLE.uid));
  const { messages } = inGroup(server.world, group?.id ?? '');
  // The file goes first and the text second, and neither is awaited. The text must still become
  // the newest message while the settings keep failing.
  await page.evaluate((sessionId) => {
    void window.sending.sendFileMessages(new File(['1'], '报价.txt'), { sessionId });
    void window.sending.sendMessages({ sessionId, messageType: '1', value: { val: '请看附件' } });
  }, group?.id ?? '');
  await expect.poll(() => messages.at(-1)?.body).toContain('请看附件');
  server.forget();
  await expect.poll(() => messages.at(-1)?.body).toContain('报价.txt');
  // The rule set at the start forbids files on devices, and `dnl` shows that the file left with
  // that rule and not with a default.
  expect(JSON.parse(messages.at(-1)?.body ?? '').dt[0].file).toMatchObject({ dnl: true });
  await own.close();
  await server.close();
});

// Both files hold a single character; the cases differ in what is late. For "large" the upload is
// held until the page knows the new rule, and for "small" the upload runs freely while the answer
// with the rules is slowed down.
test.each([
  ['large', 0],
  ['small', 300],
])(
  'a %s file that is sent after a break goes out by the rules that were made meanwhile',
  async (size, rulesTake) => {
    const server = await startServer();
    const { browser: own, writers } = await openWriters(server, [SAMPLE.account]);
    const { page } = writers[0] as Writer;
    const untilRuleIs = (rule: string) =>
      page.waitForFunction(
        (rule) =>
          globalThis.__zxMainStore__?.state.mainInfo.companyConfig.corp_conf?.data_no_landing ===
          rule,
        rule,
      );
    // The old rule must have arrived first, or the test couldn't tell a file that waits for the
    // new rule from one that never saw the old.
    await untilRuleIs('0');
    // By itself the client would ask for the rules after a minute.
    await page.evaluate(() => {
      Math.random = () => 0.99;
    });
    const isBack = server.next(LOGON);
    server.dropLinks();
    // Nobody hears of it.
    corpConfigOf(server.world, SAMPLE.cid).corp_conf.data_no_landing = '1';
    await isBack;
    server.slow(['user/config'], rulesTake);
    const goOn = size === 'large' ? server.hold('file/upload') : undefined;
    const group = [...server.world.groups.values()].find(({ members }) => members.has(SAMPLE.uid));
    const { messages } = inGroup(server.world, group?.id ?? '');
    await page.evaluate((sessionId) => {
      void window.sending.sendFileMessages(new File(['1'], '报价.txt'), { sessionId });
    }, group?.id ?? '');
    if (goOn) await untilRuleIs('1');
    goOn?.();
    await expect.poll(() => messages.at(-1)?.body).toContain('报价.txt');
    expect(JSON.parse(messages.at(-1)?.body ?? '').dt[0].file).toMatchObject({ dnl: true });
    await own.close();
    await server.close();
  },
);

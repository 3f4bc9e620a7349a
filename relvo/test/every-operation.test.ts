/*
 * Runs the client's operations against a faked network and checks that they settle with a record,
 * whatever the server answers, and send nothing but texts. The fake socket and the fake `fetch`
 * both read `answer` and `isGone` and note requests in `sent`. `call` runs one operation on a
 * fresh client while it moves the fake clock forward.
 */
import { EventEmitter } from 'node:events';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { range } from 'lodash-es';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type InitSockets, init } from '../src/js/entry';
import { isRecord } from '../src/js/util/is-record';
import { geData } from '../src/js/web/data-handle/main';

/** How the server is: it answers everything with the same, or there is no way to it. */
let answer: unknown;
let isGone: boolean;
/**
 * Emptied at the start of each `call`, so afterwards it holds the requests of that one operation.
 */
let sent: unknown[];

class Link extends EventEmitter {
  get connected(): boolean {
    return !isGone;
  }

  override emit(key: string, ...args: unknown[]): boolean {
    const [record, acknowledge] = args;
    // An acknowledge function marks a request to the server; other events, such as 'connect', go
    // to the local listeners.
    if (typeof acknowledge !== 'function') return super.emit(key, ...args);
    sent.push(record);
    // A clone per answer, because the client may change what it receives, and later on the next
    // tick, as a network would answer.
    setImmediate(() => acknowledge(structuredClone(answer)));
    return true;
  }

  close = () => this;
}

vi.mock('socket.io-client', () => ({
  default: () => {
    const link = new Link().setMaxListeners(0);
    // Deferred so that the client can attach its listeners first. The timer is a fake one and
    // fires only once the clock is advanced.
    setTimeout(() => link.emit(isGone ? 'connect_error' : 'connect'));
    return link;
  },
}));

beforeEach(() => {
  // `setImmediate` stays real: the acknowledgements and the loop in `call` depend on it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.stubGlobal('fetch', async (_: string, { body }: RequestInit) => {
    if (isGone) throw new Error('offline');
    // A body that is not JSON text, such as a form, is noted as an empty record, which `isText`
    // accepts.
    sent.push(typeof body === 'string' && body.startsWith('{') ? JSON.parse(body) : {});
    const headers = { 'content-type': 'application/json' };
    // `JSON.stringify(undefined)` gives undefined, so the case of no answer becomes an empty body.
    return new Response(JSON.stringify(answer) ?? '', { headers });
  });
  isGone = false;
  answer = {};
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

type Operation = (data: unknown) => Promise<unknown>;

/**
 * Collected from a throwaway client while the module loads; a new member whose name fits the
 * pattern is tested without being listed here.
 */
const operations = Object.entries(init()).flatMap(([facade, members]) =>
  Object.keys(members ?? {})
    .filter((name) => /^_?(Go|Get)[A-Z]/.test(name))
    .map((name) => [facade, name] as const),
);

const operationOf = (io: InitSockets, [facade, name]: readonly [string, string]): Operation =>
  Reflect.get(Reflect.get(io, facade), name);

it('every operation has the name of its member, by which its messages are found', () => {
  const io = init();
  const named = operations.map((at) => [operationOf(io, at).name, at[1]] as const);
  const made = named.filter(([name]) => name.startsWith('Go'));
  // A lower bound, since an empty list would let the comparison below pass without checking
  // anything.
  expect(made.length).toBeGreaterThan(100);
  expect(made.filter(([name, member]) => name !== member)).toEqual([]);
});

it('every push that a facade declares is bound', () => {
  const folder = join(import.meta.dirname, '../src/js');
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' });
  const sources = files
    .filter((file) => /(?<!\.(test|bench))\.ts$/.test(file))
    .map((file) => readFileSync(join(folder, file), 'utf8'));
  const declared = sources.flatMap((source) =>
    [...source.matchAll(/declare readonly (To\w+)/g)].map(([, name = '']) => ({ name, source })),
  );
  expect(declared.length).toBeGreaterThan(30);
  // The binding is looked for as text in the file that declares the push, so one written with
  // other quotes or in another file counts as unbound.
  const unbound = declared.filter(({ name, source }) => !source.includes(`name: '${name}'`));
  expect(unbound.map(({ name }) => name)).toEqual([]);
});

/** Whatever an operation may want, with values of every kind. */
const data = () => ({
  uid: 5,
  cid: 6,
  ip: 'http://login',
  host: 'http://login',
  yes: true,
  nothing: null,
  absent: undefined,
  msg: 'hi',
  limit: 5,
  group_id: 7,
  chat_id: 8,
  conversation_type: 2,
  uids: [5, '6'],
  group_ids: [7],
  fids: ['f1'],
  dept_ids: range(45),
  users: [{ uid: 5, cid: 6 }],
  entries: [{ conversation_type: 1, conversation_id: 5 }],
  user_info: { old_password: 'old', gender: 1 },
  msgs: [{ srv_msg_id: 9, uids: [5] }],
  file: new File(['abc'], 'a.gif', { type: 'image/gif' }),
});

/** Calls an operation on a client of its own. The longest wait inside is a minute. */
async function call(operation: readonly [string, string]): Promise<unknown> {
  // `geData` is shared by all clients in the module, so it is reset here; otherwise a logout or a
  // new token would carry over to the next operation.
  Object.assign(geData, {
    uid: '11',
    cid: '22',
    access_token: 't',
    tokenData: undefined,
    addrConf: { web_client: ['http://client'], web_go: ['http://go'], web_open: ['http://open'] },
  });
  sent = [];
  const io = init();
  io.ws('http://server');
  // The two text outcomes are no records, so `wrongOutcomes` reports a hang and a rejection alike.
  let outcome: unknown = 'never settled';
  operationOf(
    io,
    operation,
  )(data()).then(
    (result) => {
      outcome = result;
    },
    () => {
      outcome = 'rejected';
    },
  );
  // 200 turns of one second give 200 seconds of fake time, well beyond the longest wait of a
  // minute.
  for (let turn = 0; turn < 200 && outcome === 'never settled'; turn += 1) {
    // Lets pending answers arrive before the clock moves, so that a request is not timed out while
    // its answer is waiting.
    await new Promise(setImmediate);
    await vi.advanceTimersByTimeAsync(1000);
  }
  // Drops timers that the client still has running, so they do not fire during the next call.
  vi.clearAllTimers();
  return outcome;
}

const junk = [null, 7, 'x', [], [null, 7, 'x', [7], {}], { hits: [null, 7, {}], ws: [null, {}] }];
/**
 * Keys under which the junk is placed in an answer that otherwise reports success, so that code
 * reading these lists meets wrong types.
 */
const FIELDS = [
  'users',
  'user_infos',
  'check_ret',
  'corps',
  'depts',
  'dept_list',
  'results',
  'post_datas',
  'groups',
  'members',
  'msg_list',
  'msg_conversation_info',
  'read_status_list',
  'info',
  'msgs',
  'datas',
  'addr_table',
  'server_time',
  'srv_sesion_uc',
];
const success = { err_code: '0', res: { err_code: '0' } };

/** Operations that give anything else than a record, or never give anything. */
async function wrongOutcomes(): Promise<unknown[]> {
  const wrong: unknown[] = [];
  for (const operation of operations) {
    const outcome = await call(operation);
    if (!isRecord(outcome)) wrong.push([...operation, outcome]);
  }
  return wrong;
}

// Three fixed answers and six kinds of junk make nine runs over the operations.
it.each<[string, unknown]>([
  ['nothing', undefined],
  ['no record', [7]],
  ['a code that is no text', { err_code: 0, res: { err_code: 0 } }],
  ...junk.map((value): [string, unknown] => [
    `a success with ${JSON.stringify(value)} everywhere`,
    { ...success, ...Object.fromEntries(FIELDS.map((name) => [name, value])) },
  ]),
])('every operation settles when the server answers %s', async (_, nonsense) => {
  answer = nonsense;
  expect(await wrongOutcomes()).toEqual([]);
});

it('every operation settles when the link is gone', async () => {
  isGone = true;
  expect(await wrongOutcomes()).toEqual([]);
});

/**
 * Looks into objects and lists to any depth. Empty ones pass, while null, undefined, numbers and
 * booleans fail.
 */
const isText = (value: unknown): boolean =>
  typeof value === 'object' && value !== null
    ? Object.values(value).every(isText)
    : typeof value === 'string';

it('every request carries texts only', async () => {
  answer = success;
  const wrong: unknown[] = [];
  const silent: unknown[] = [];
  for (const operation of operations) {
    await call(operation);
    // Operations that sent nothing are gathered too, as they would otherwise pass the check on
    // texts unnoticed.
    if (sent.length === 0) silent.push(operation.join('.'));
    wrong.push(...sent.filter((record) => !isText(record)).map((record) => [operation, record]));
  }
  expect(wrong).toEqual([]);
  // These only note something down.
  expect(silent).toEqual(['login.GoSetCid', 'login.GoSetDevType']);
});

/*
 * Drives the library on fake timers against a mocked Socket.IO client, with the test in the part
 * of the server. `io.ws` makes the library open a link, which lands in `links`; the test then
 * connects it, answers its requests or breaks it. `settled` lets pending promises run in between.
 * Requests are made through the `emit` symbol, pushes are emitted on the link itself.
 */
import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { InitSockets, outcomeOf } from '../../../entry';
import type { PushDescriptor, Rec } from '../../../types';
import { emit, socketSymbol } from '../main';
import { Notice, type NoticeOn } from '../notice';
import { wsProtocol } from './ws-protocol';

/** The far end of the link: `connect` and answers come when a test says so. */
class Link extends EventEmitter {
  connected = false;
  sent: { key: string; answer: (payload?: unknown) => void }[] = [];

  /**
   * A call with a callback after the data is a request: it is kept in `sent` for the test to
   * answer. Anything else, such as "connect_error" or a push, goes to the local listeners.
   */
  override emit(key: string, ...args: unknown[]): boolean {
    const answer = args[1];
    if (typeof answer !== 'function') return super.emit(key, ...args);
    this.sent.push({ key, answer: answer as () => void });
    return true;
  }

  connect(): void {
    // Set before the event, because the listeners of "connect" wake waiting requests, and those
    // check `connected` at once.
    this.connected = true;
    super.emit('connect');
  }

  disconnect(reason: string): void {
    this.connected = false;
    super.emit('disconnect', reason);
  }

  /**
   * Returns the link, as the real one does, but emits no "disconnect".
   */
  close = vi.fn(() => this);
}

/**
 * Vitest moves `vi.mock` above the imports, so the array it uses has to be hoisted as well. It is
 * not emptied between tests: `link()` takes the newest entry.
 */
const links = vi.hoisted((): unknown[] => []);
vi.mock('socket.io-client', () => ({
  default: () => {
    // Each facade that hears of a command listens for itself.
    links.push(new Link().setMaxListeners(0));
    return links.at(-1);
  },
}));

let io: InitSockets;
const link = () => links.at(-1) as Link;
const request = (more = {}) => io[socketSymbol][emit]({ key: '10000', data: {}, ...more });
const settled = () => vi.advanceTimersByTimeAsync(0);

beforeEach(() => {
  vi.useFakeTimers();
  io = new InitSockets();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('a request', () => {
  it('waits for the first link and gives the shaped answer', async () => {
    const fn = vi.fn();
    const answer = request({
      fn,
      addData: { token: 't' },
      shiftData: { 'new.place': 'srv_msg_id' },
      fnData: (shaped: Rec) => Promise.resolve({ ...shaped, done: true }),
    });
    // Before the first `ws` no timer runs for the gate, so the request outlasts even a minute.
    await vi.advanceTimersByTimeAsync(60_000);
    io.ws('x');
    await settled();
    expect(link().sent).toEqual([]);

    link().connect();
    await settled();
    link().sent[0]?.answer({ srvMsgId: 1, resCode: [{ aB: 'MyText' }] });
    // `srvMsgId` became `srv_msg_id` and then moved to `new.place`. Keys are renamed at every
    // depth, but values such as "MyText" stay. `fnData` comes last and sees the shaped answer.
    const expected = { res_code: [{ a_b: 'MyText' }], token: 't', new: { place: 1 }, done: true };
    expect(await answer).toEqual(expected);
    expect(fn).toHaveBeenCalledExactlyOnceWith(expected);
  });

  it('ends with "-3" when no link stands after the gate and its own wait', async () => {
    const fn = vi.fn();
    const ended = vi.fn();
    request({ fn }).then(ended);
    io.ws('x');
    // The gate opens 3000 ms after `ws`, then the request waits another 3000 ms for a link, which
    // makes 6000.
    await vi.advanceTimersByTimeAsync(5999);
    expect(ended).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(ended).toHaveBeenCalledWith({ res: { err_code: '-3', err_msg: '当前网络不可用' } });
    expect(fn).not.toHaveBeenCalled();
  });

  it('ends with "-5" after its time, yet hands on a late answer', async () => {
    io.ws('x');
    link().connect();
    const fn = vi.fn();
    // A `timeoutDelay` of 0 counts as none given, so the second request gets the usual 60,000 ms.
    const answers = [request({ fn, timeoutDelay: 10 }), request({ timeoutDelay: 0 })];
    await vi.advanceTimersByTimeAsync(60_000);
    const late = { res: { err_code: '-5', err_msg: '请求超时' } };
    expect(await Promise.all(answers)).toEqual([late, late]);
    // The promise is already settled and keeps its "-5"; only `fn` still gets the answer.
    link().sent[0]?.answer({ a: 1 });
    await settled();
    expect(fn).toHaveBeenCalledWith({ a: 1 });
  });

  it('ends with the code error when the answer makes no sense', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    io.ws('x');
    link().connect();
    const broken = () => {
      throw new Error('broken');
    };
    const answers = [request({ fnData: broken }), request(), request({ fn: broken })];
    await settled();
    // `{}` meets an `fnData` that throws, and "text" is no record: both end with the code error.
    // `undefined` is shaped to `{}`, and the promise resolves with it before `fn` throws.
    for (const [index, payload] of [{}, 'text', undefined].entries()) {
      link().sent[index]?.answer(payload);
    }
    const codeError = { err_msg: '代码错误' };
    expect(await Promise.all(answers)).toMatchObject([codeError, codeError, {}]);
  });

  it('is answered at once when the link breaks under it, however the link came to its end', async () => {
    io.ws('x');
    for (const reason of ['transport close', 'io server disconnect', 'ping timeout']) {
      link().connect();
      await settled();
      const answer = request();
      await settled();
      const lost = link();
      lost.disconnect(reason);
      expect(await answer).toMatchObject({ res: { err_code: '-6' } });
      // The first pause is 1000 ms times a factor from 0.5 to just under 1.5, so the next link is
      // there by now. Connecting it sets the attempts back to 0, which keeps the pause this short
      // in each round.
      await vi.advanceTimersByTimeAsync(1500);
      expect(link()).not.toBe(lost);
    }
    io.close();
    const { length } = links;
    await vi.advanceTimersByTimeAsync(60_000);
    expect(links).toHaveLength(length);
  });

  it('waits on a new link until that has logged on, and goes out in its turn', async () => {
    const sent = () => link().sent.map(({ key }) => key);
    io.ws('x');
    link().connect();
    request({ key: '1000', logsOn: true });
    await settled();
    link().sent[0]?.answer({ res: { err_code: '0' } });
    await settled();
    expect(io.login.isLoggedOn).toBe(true);

    link().disconnect('transport close');
    for (const key of ['10001', '10002']) request({ key });
    const isBack = vi.fn();
    void io.login.whenLoggedOn().then(isBack);
    // Long enough for the next link to be opened, yet within the 3000 ms that the two requests
    // wait.
    await vi.advanceTimersByTimeAsync(1500);
    link().connect();
    request({ key: '1000', logsOn: true });
    await settled();
    // The new link is connected but not logged on, so it takes the logon alone.
    expect([sent(), isBack.mock.calls]).toEqual([['1000'], []]);
    link().sent[0]?.answer({ res: { err_code: '0' } });
    await settled();
    // The successful logon wakes those who wait, in the order in which they began to.
    expect(sent()).toEqual(['1000', '10001', '10002']);
    expect(isBack).toHaveBeenCalled();
  });

  it.each([
    ['0', 'done'],
    ['-3', 'notSent'],
    ['126', 'notSent'],
    ['-5', 'unknown'],
    ['-6', 'unknown'],
    ['10005001', 'refused'],
  ])('that ended with "%s" is %s', (err_code, outcome) => {
    // "-3" is given before anything was emitted. With "-5" and "-6" the request had already gone
    // out, so the server may have acted on it.
    expect(outcomeOf({ res: { err_code } })).toBe(outcome);
  });
});

describe('a push', () => {
  // To be called before `io.ws`, since a new link gets the registrations that exist when it is
  // prepared.
  const listen = (...protocol: PushDescriptor[]): { ToPush: NoticeOn } => {
    const self = {} as { ToPush: NoticeOn };
    const monitor = [{ name: 'ToPush', protocol, explain: '' }];
    new Notice({ socket: io[socketSymbol], monitor, self });
    return self;
  };

  it('is transformed, then tested, for each descriptor by itself', async () => {
    const { ToPush } = listen(
      { key: '10012', fnData: (push) => Object.assign(push, { mine: 1 }), condition: () => false },
      { key: '10012', fnData: async (push) => ({ ...push, kind: 'a' }), condition: (p) => p.kind },
      { key: '10024', condition: ({ mine }) => !mine },
    );
    const heard = vi.fn();
    ToPush.on(heard);
    io.ws('x');
    link().emit('10012', { fromAppId: '1' });
    link().emit('10024', {});
    await settled();
    // The push of 10024 is heard first although it was sent second, because the other one waits
    // for the promise of its `fnData`. Neither shows `mine`: the first descriptor wrote that on a
    // copy of its own.
    expect(heard.mock.calls).toEqual([[{}], [{ from_app_id: '1', kind: 'a' }]]);
  });

  it('that is nonsense reaches nobody and spoils nothing for the next', async () => {
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    const { ToPush } = listen({
      key: '10001',
      fnData: (push) => ({ id: (push.push_msg as Rec).id }),
    });
    const heard = vi.fn();
    ToPush.on(heard);
    io.ws('x');
    const nonsense = [
      undefined,
      null,
      5,
      'text',
      [],
      {},
      JSON.parse('{"__proto__":{"push_msg":1}}'),
    ];
    for (const push of nonsense) link().emit('10001', push);
    link().emit('10001', { pushMsg: { id: '1' } });
    await settled();
    expect(heard.mock.calls).toEqual([[{ id: '1' }]]);
    // With each of these values `fnData` reads `id` from a missing `push_msg` and throws, which is
    // logged once. The good push adds no error.
    expect(logged).toHaveBeenCalledTimes(nonsense.length);
    // `JSON.parse` makes `__proto__` an ordinary field. If a fresh object knew `push_msg`, copying
    // that field would have changed the prototype that all objects share.
    expect(Reflect.get({}, 'push_msg')).toBeUndefined();
  });

  it('tells of a lost link, but not of one that the client closed', async () => {
    const heard = vi.fn();
    io.ToDisconnect.on(heard);
    io.ws('x');
    link().emit('disconnect', 'transport close');
    link().emit('disconnect', 'io client disconnect');
    await settled();
    expect(heard.mock.calls).toEqual([['transport close']]);
    const closed = link();
    // The first call returns the link that it closed. After that there is no line left, hence
    // `false`.
    expect([io.close(), io.close()]).toEqual([closed, false]);
  });
});

it.each([
  [undefined, false, ['ws://a:1', 'ws://a', 'ws://a', 'wss://a']],
  ['file:', false, ['ws://a:1', 'ws://a', 'ws://a', 'wss://a']],
  ['http:', false, ['a:1', '//a', 'ws://a', 'wss://a']],
  ['file:', true, ['wss://a:1', 'wss://a', 'wss://a', 'wss://a']],
  ['http:', true, ['wss://a:1', 'wss://a', 'wss://a', 'wss://a']],
])('socket addresses in a page of %s, secure only: %s', (protocol, secure, expected) => {
  // Without a protocol `location` itself is undefined, as in an environment without a page.
  vi.stubGlobal('location', protocol && { protocol });
  vi.stubGlobal('_tv_im_wss', secure);
  expect(['a:1', '//a', 'http://a', 'https://a'].map(wsProtocol)).toEqual(expected);
  // `afterEach` resets timers and mocks, but not stubbed globals.
  vi.unstubAllGlobals();
});

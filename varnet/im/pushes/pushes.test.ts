// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { range, shuffle } from 'lodash-es';
import { observe } from 'mobx';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { ZxDesktop } from '../../globals';
import { kinds } from '../../shared/messages/kinds';
import { clearPage, type FakePage } from '../../shared/page/page.fake';
import type { SessionRecord } from '../../shared/types';
import { answered, emptyDisk, entry, startStore } from '../store/store.fake';
import { FakeServer, type Written } from './server.fake';

let server: FakeServer;
let stop: () => void;
const sendNotify = vi.fn<ZxDesktop['sendNotify']>(async () => {});

/**
 * Id '9' becomes a group, type '2'; other ids become chats of two. What the test passes in more is
 * spread last and so wins over these defaults.
 */
const session = (id: string, more: Partial<SessionRecord> = {}): Partial<SessionRecord> => ({
  id,
  type: id === '9' ? '2' : '1',
  title: `name of ${id}`,
  avatar: `avatar of ${id}`,
  mark: 0,
  flags: { at: '0', audio: '0', follow: '0', emoji: '0' },
  isCall: '0',
  updateTime: '10',
  topTime: '0',
  maxServerId: '0',
  fromId: id,
  ...more,
});

/** The store of a page that listens, with a conversation with person 5 and group 9. */
async function listen(page: FakePage = {}, more: Partial<SessionRecord> = {}) {
  const store = await startStore({ ...page, io: server.io as unknown as FakePage['io'] });
  const { listenToPushes } = await import('./pushes');
  // Both conversations get the same extra fields, so a countedId meant for '5' is set on '9' as
  // well.
  for (const id of ['5', '9']) store.action.session.update({ key: id, value: session(id, more) });
  stop = listenToPushes();
  // Reads the texts in the order of the window's list. An entry without stored info goes through
  // as an empty message instead of throwing, so a poll can simply try again.
  const shown = (id = '5') =>
    (store.state.message.messageList.get(id) ?? []).map((entry) => {
      const { msg } = store.state.message.messageInfo.get(entry.id) ?? {};
      return kinds.text.read(msg ?? {});
    });
  // Looks the conversation up anew at each call, so a poll sees later changes, and undefined once
  // it has been removed.
  const of = (id = '5') => store.state.session.sessionInfo.get(id);
  return { ...store, shown, of };
}

const notified = (): string[] => sendNotify.mock.calls.map(([{ body }]) => body);

beforeEach(async () => {
  await emptyDisk();
  server = new FakeServer();
  sendNotify.mockClear();
  window.__zxDesktop__ = { sendNotify } as Partial<ZxDesktop> as ZxDesktop;
});
afterEach(() => {
  // The listeners go before the page is cleared, so they do not outlive the page they were started
  // for.
  stop();
  clearPage();
  delete window.__zxDesktop__;
  vi.restoreAllMocks();
});

describe('whatever the weather, each message arrives once, in its order, and is counted once', () => {
  // range leaves out its end, so these are the fifteen texts '1' to '15'. The text '0' is kept for
  // a message that was counted before the storm.
  const texts = range(1, 16).map(String);
  const lost = answered({}, '-6');
  const silent = answered({}, '-5');

  const announce = (ids: readonly string[]): void => {
    for (const id of ids) server.announce('5', id);
  };

  // Each storm gets the ids of messages that the server already holds, and decides how they are
  // announced. What the window shows in the end must be the same for all of them.
  const storms: [string, (ids: string[]) => Promise<void> | void][] = [
    ['announced one by one', (ids) => announce(ids)],
    ['out of order', (ids) => announce(shuffle(ids))],
    ['twice', (ids) => announce([...ids, ...ids])],
    ['only the last one', (ids) => server.announce('5', ids.at(-1) ?? '')],
    [
      'while pulls fail',
      (ids) => {
        // The two failures are queued before anything is announced, so that the pulls which follow
        // run into them.
        server.failures.push(lost, silent);
        announce(ids);
      },
    ],
    [
      'again long after they came',
      async (ids) => {
        announce(ids);
        // Once a pull has been made and 200 ms have passed, the second round meets messages that
        // had time to arrive. This is what sets the case apart from 'twice', where both rounds
        // come in one go.
        await expect.poll(() => server.pulls.length).toBeGreaterThan(0);
        await new Promise((resolve) => setTimeout(resolve, 200));
        announce(ids);
      },
    ],
  ];

  test.each(storms)('%s', async (_how, blow) => {
    // The message '0' is both counted and the newest one known, so it must neither raise the mark
    // nor appear among the texts.
    const first = server.write('5', '5', '0');
    const { shown, of } = await listen({}, { countedId: first, maxServerId: first });
    await blow(texts.map((text) => server.write('5', '5', text)));
    await expect.poll(() => shown()).toEqual(texts);
    // The window may be complete before a second count comes in. The pause gives such a count time
    // to show, which would make the mark more than 15.
    await new Promise((resolve) => setTimeout(resolve, 100));
    expect(of()).toMatchObject({ mark: texts.length, countedId: of()?.maxServerId });
  });
});

describe('who hears of what', () => {
  // A case names what is written and in what state the group is, then what must come of it. Where
  // notified is left out nobody may be told, and at and follow are then expected to be '0'.
  type Case = [
    string,
    { write: Parameters<FakeServer['write']>[]; quiet?: boolean; inView?: boolean },
    { mark: number; notified?: string[]; at?: string; follow?: string },
  ];
  const fromGroup = (
    from: string,
    text: string,
    more?: Written,
  ): Parameters<FakeServer['write']> => [...(['9', from, text, more] as const)];

  // The quiet rows show that counting and telling are separate: a plain message raises the mark
  // without a notification, a followed person sets the follow flag but is still not told, and a
  // message to everybody is told. In that last row mark is 2, yet 'all!' alone is notified. An own
  // message at the end brings the mark to 0, and tips do not count.
  test.each<Case>([
    ['a message', { write: [fromGroup('5', 'hi')] }, { mark: 1, notified: ['name of 5：hi'] }],
    ['a quiet group', { quiet: true, write: [fromGroup('5', 'hi')] }, { mark: 1 }],
    [
      'a quiet group that means everybody, and then goes on',
      { quiet: true, write: [fromGroup('5', 'all!', { at: ['0'] }), fromGroup('5', 'hi')] },
      { mark: 2, notified: ['name of 5：all!'], at: '1' },
    ],
    [
      'somebody whom the user follows, in a quiet group',
      { quiet: true, write: [fromGroup('6', 'hi')] },
      { mark: 1, follow: '1' },
    ],
    ['a conversation in view', { inView: true, write: [fromGroup('5', 'hi')] }, { mark: 0 }],
    [
      'what the user has answered on another device',
      { write: [fromGroup('5', 'hi'), fromGroup('1', 'hello')] },
      { mark: 0 },
    ],
    ['a tip alone', { write: [fromGroup('5', '', { type: '11' })] }, { mark: 0 }],
    [
      'a message with a tip behind it',
      { write: [fromGroup('5', 'hi'), fromGroup('5', '', { type: '11' })] },
      { mark: 1, notified: ['name of 5：hi'] },
    ],
    [
      'somebody who writes in the name of the user',
      { write: [fromGroup('5', 'hi', { u: { uid: '1', n: 'forged' } })] },
      { mark: 1, notified: ['name of 5：hi'] },
    ],
    [
      'somebody who gives himself another name',
      { write: [fromGroup('5', 'hi', { u: { uid: '5', n: 'forged', a: 'b' } })] },
      { mark: 1, notified: ['name of 5：hi'] },
    ],
  ])(
    '%s',
    async (_what, { write, quiet, inView }, {
      mark,
      at = '0',
      follow = '0',
      notified: told = [],
    }) => {
      const learn = vi.fn();
      // The countedId is written to the server before the messages of the case, so that one is
      // taken as read and the mark counts the case's own messages.
      const { of, action } = await listen(
        {
          follows: ['6'],
          users: {
            1: { uid: '1', name: 'me', avatar: 'a' },
            5: { uid: '5', name: 'name of 5', avatar: 'a' },
          },
          mainInfo: { isInactive: false },
          action: { mainInfo: { currNavIsMsg: () => true }, userInfo: { learn } },
        },
        { isCall: quiet ? '1' : '0', countedId: server.write('9', '5') },
      );
      // Making the group current is not enough to be in view by itself; the page above also says
      // that the message tab is open and the user active.
      if (inView) await action.session.setCurrent('9');
      const ids = write.map((one) => server.write(...one));
      // The last id alone is announced, so the earlier messages of a case have to come from the
      // pull.
      server.announce('9', ids.at(-1) ?? '');
      await expect.poll(() => of('9')?.maxServerId).toBe(ids.at(-1));
      expect(of('9')).toMatchObject({ mark, flags: { at, follow } });
      expect(notified()).toEqual(told);
      // Names that travel inside a message must not be learned as the person's name. The two
      // forged rows give this check its force; in the others no such name is sent.
      const forged = expect.objectContaining({ name: 'forged' });
      expect(learn).not.toHaveBeenCalledWith(expect.anything(), forged);
    },
  );
});

test('what others write is counted, though an own message behind it has left the window', async () => {
  const { of, action } = await listen({}, { countedId: server.write('5', '5') });
  server.write('5', '5', 'hi');
  const own = server.write('5', '1', 'hello');
  // Puts a message into the window whose server id is still its client id, 'c3', before the real
  // own message is announced.
  void action.message.sendMessage({ sessionId: '5', serverId: 'c3', clientId: 'c3' });
  server.announce('5', own);
  await expect.poll(() => of()?.maxServerId).toBe(own);
  // The own message becomes the newest, yet the 'hi' before it stays counted. Compare the row
  // above where an answer from another device brings the mark to 0.
  expect(of()?.mark).toBe(1);
});

// Person 6 is not among the conversations that listen creates. The server's entry already has
// three unread, so adding the three announced messages on top would give 6 instead of 3.
test('somebody new who writes is in the list, with what the server has counted', async () => {
  const ids = ['a', 'b', 'c'].map((text) => server.write('6', '6', text));
  const datas = entry('6', 1000, {
    unread_msg_num: '3',
    msg: [{ srv_msg_id: ids[2], msg: { dt: [{ txt: { v: 'c' } }] } }],
  });
  const GoSyncSession = vi.fn(async () => answered({ datas }));
  Object.assign(server.io.sessionList, { GoSyncSession });
  const { shown, of } = await listen();
  for (const id of ids) server.announce('6', id);
  await expect.poll(() => shown('6')).toEqual(['a', 'b', 'c']);
  expect(of('6')?.mark).toBe(3);
  // Three messages come in, but they are told as one notification.
  expect(notified()).toHaveLength(1);
  // The answer's newest message was news here, so the client asks for the count once more.
  expect(GoSyncSession).toHaveBeenCalledTimes(2);
});

// The local record says isCall '0' while the server's entry says do_not_disturb '1'. The server's
// setting has to win, whether the conversation comes back through a push from '5' or through the
// user's own sending.
test.each(['5', '1'])(
  'who was muted before a removal stays so when the first word after it comes from %s',
  async (author) => {
    const id = server.write('5', author, 'hi');
    const msg = [{ srv_msg_id: id, msg: {} }];
    const datas = entry('5', 20, { setting: { do_not_disturb: '1' }, msg });
    const taken = answered({ srv_msg_id: id, msg_order: '1', msg: {} });
    Object.assign(server.io.sessionList, { GoSyncSession: async () => answered({ datas }) });
    Object.assign(server.io.single, { GoMsg: async () => taken });
    const { of } = await listen({}, { isLocalSes: true, isCall: '0' });
    if (author === '5') server.announce('5', id);
    else {
      // The user's own word takes the way through sendMessages, where GoMsg answers with the
      // server id, and no announcement is made.
      const { sendMessages } = await import('../send');
      void sendMessages({ sessionId: '5', messageType: '1', value: { val: 'hi' } });
    }
    await expect.poll(() => of()?.isCall).toBe('1');
    expect(of()?.isLocalSes).toBe(false);
    // The setting must be known before the desktop is told; with the local '0' the message would
    // have been notified.
    expect(notified()).toHaveLength(0);
  },
);

test.each([
  ['before', undefined],
  ['after', 1],
])(
  'what was written %s a removal, and is pulled while that happens, counts: %s',
  async (_when, mark) => {
    const id = server.write('5', '5', 'hi');
    const datas = entry('5', 20, { unread_msg_num: '1', msg: [{ srv_msg_id: id, msg: {} }] });
    // The mark of the row also chooses the answer: with 1 the server still has the conversation
    // and counts one unread, with undefined it answers that code and the conversation stays away.
    const GoSyncSession = vi.fn(async () =>
      mark ? answered({ datas }) : answered({}, '10000027'),
    );
    Object.assign(server.io.sessionList, { GoSyncSession });
    const { action, of } = await listen();
    // An update with a key and no value removes the conversation. Done in this hook, the removal
    // falls between the pull's request and its answer.
    server.beforeAnswer = () => action.session.update({ key: '5' });
    server.announce('5', id);
    // Right after the removal the mark is undefined anyway. Waiting for the server to be asked
    // first keeps the first row from passing before anything was decided.
    await expect.poll(() => GoSyncSession.mock.calls.length).toBeGreaterThan(0);
    await expect.poll(() => of()?.mark).toBe(mark);
  },
);

test.each<[string, string, string[]]>([
  ['an old message that is announced late brings back nothing', 'old', []],
  ['one that was announced before brings back nothing', 'before', []],
  ['a new one makes the conversation anew', 'new', ['new']],
])('after a removal, where the server has no such conversation, %s', async (_, when, expected) => {
  const GoSyncSession = vi.fn(async () => answered({}, '10000027'));
  Object.assign(server.io.sessionList, { GoSyncSession });
  const getUserData = async () => ({ name: '李四' });
  const old = server.write('5', '5', 'old');
  const page = await listen({ action: { userInfo: { getUserData } } }, { maxServerId: old });
  const { action, shown, of } = page;
  const remove = () => action.session.update({ key: '5' });
  // Here the first pull fails, and the removal happens while the client waits for whenLoggedOn.
  // The message was thus announced before the removal but can be fetched only after it.
  if (when === 'before') {
    server.failures.push(answered({}, '-6'));
    server.whenLoggedOn.mockImplementationOnce(async () => remove());
    server.send('5', '5', 'before');
  } else {
    remove();
    // The next list may name the removal once more.
    const list = () => action.session.removeElsewhere('5', action.session.now('5'));
    // In the old case the list names the removal before the late announcement, which must not
    // revive anything. In the new case it does so after the new message, which must survive it.
    if (when === 'old') {
      list();
      server.announce('5', old);
    } else {
      server.send('5', '5', 'new');
      list();
    }
  }
  await expect.poll(() => GoSyncSession.mock.calls.length).toBeGreaterThan(0);
  // For the two rows that expect an empty window, the pause gives a message that was wrongly
  // brought back time to appear.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(shown()).toEqual(expected);
  // The new conversation takes its title from getUserData, not from the 'name of 5' that the
  // removed one had.
  expect(of()?.title).toBe(expected.length > 0 ? '李四' : undefined);
});

test('after a gap the window starts anew, and what the list has counted stays counted', async () => {
  const first = server.write('5', '5', 'old');
  // One less than the first id makes that message unread, so the mark starts at 1. BigInt keeps
  // all digits of the id, which a plain number could round.
  const { shown, of, action } = await listen({}, { countedId: String(BigInt(first) - 1n) });
  server.announce('5', first);
  await expect.poll(() => shown()).toEqual(['old']);
  // The link was broken for an hour, and the list was synchronised since.
  const missed = range(30).map(() => server.write('5', '5', 'missed'));
  // The 31 are the one message counted before and the 30 missed ones. The list knows of them now,
  // but the window does not hold them.
  action.session.mergeSesInfo('5', {
    mark: 31,
    countedId: missed.at(-1),
    maxServerId: missed.at(-1),
  });
  server.send('5', '5', 'new');
  // Showing 'old' next to 'new' would hide that 30 messages lie between them, so the window keeps
  // the new one alone. The count goes on from the list's 31 to 32.
  await expect.poll(() => shown()).toEqual(['new']);
  expect(of()?.mark).toBe(32);
  await action.message.getFirstPageMsgs({ id: '5', type: '1' });
  // The first page holds twenty messages: the new one and the 19 before it.
  expect(shown()).toEqual([...Array(19).fill('missed'), 'new']);
});

test('what the list counted before its announcement came is fetched, told once and not counted twice', async () => {
  const first = server.write('5', '5', '0');
  const { shown, of, action } = await listen({}, { countedId: first });
  server.send('5', '5', '1');
  await expect.poll(() => shown()).toEqual(['1']);
  const ids = ['2', '3'].map((text) => server.write('5', '5', text));
  // The list is ahead of the window: it has counted '2' and '3', which were never announced. With
  // '1' that makes 3, and the announcements that follow must not add to it.
  action.session.mergeSesInfo('5', { mark: 3, countedId: ids[1] });
  for (const id of [...ids, ...ids]) server.announce('5', id);
  // Fetching the missing ones brings '0' into the window too. It was counted from the start and
  // does not change the mark.
  await expect.poll(() => shown()).toEqual(['0', '1', '2', '3']);
  // A further round for messages that are already in the window; the pause lets a wrong count come
  // through before the mark is read.
  for (const id of ids) server.announce('5', id);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(of()?.mark).toBe(3);
  await expect.poll(notified).toEqual(['1', '3']);
});

test('what comes while the newest page is fetched is counted once', async () => {
  const { of, action } = await listen({}, { countedId: server.write('5', '5') });
  const counted = server.write('5', '5');
  action.session.mergeSesInfo('5', { mark: 1, countedId: counted });
  let late: string | undefined;
  // The hook may run for several pulls, and ??= sees to it that the late message is sent once.
  server.beforeAnswer = () => {
    late ??= server.send('5', '5');
  };
  server.announce('5', counted);
  await expect.poll(() => late && of()?.maxServerId === late).toBe(true);
  const last = server.send('5', '5');
  await expect.poll(() => of()?.countedId).toBe(last);
  // One from the list, one that came during the fetch and one after it: 1 + 1 + 1.
  expect(of()?.mark).toBe(3);
});

test('what the list counts while its pull fails is counted once', async () => {
  const countedId = server.write('5', '5');
  const { shown, of, action } = await listen({}, { countedId });
  server.failures.push(answered({}, '-6'));
  const ids = ['1', '2'].map((text) => server.send('5', '5', text));
  // The list's count has to arrive after the failing pull was made and before a later one
  // succeeds, so the test waits for exactly one pull.
  await expect.poll(() => server.pulls.length).toBe(1);
  action.session.mergeSesInfo('5', { mark: 2, countedId: ids[1] });
  server.send('5', '5', '3');
  // The message that was counted at the start may stand above these, hence the look at the last
  // three.
  await expect.poll(() => shown().slice(-3)).toEqual(['1', '2', '3']);
  expect(of()?.mark).toBe(3);
});

test.each([
  ['10001', { to_uid: '5', conv_status: '0' }, [['userDisableIm', { uid: '5', status: '0' }]]],
  [
    '5001',
    { event: '50012', datas: { ex_uid: '5' } },
    [
      ['deleteExternalUserContacts', { uid: '5' }],
      ['deleteExternalUserIm', { id: '5' }],
    ],
  ],
  ['5001', { event: '50012', datas: {} }, []],
  ['5001', { event: 'constructor' }, []],
])(
  'what the server passes on reaches those whom it concerns: %s %o',
  async (protocol, content, events) => {
    const { bus } = await listen();
    // The spy is set after listen, so events from starting up are not among the calls. The
    // handlers tried here emit at once, and no waiting is needed.
    const emit = vi.spyOn(bus, 'emit');
    server.passed.tell({ notice: { protocol, content } });
    expect(emit.mock.calls).toEqual(events);
  },
);

test('a group keeps the setting that was made last, whatever is announced last', async () => {
  const countedId = server.write('9', '5');
  const { action, state, of } = await listen({}, { countedId });
  action.group.setGroupInfo('9', { id: '9' });
  const switched = (notify: string) =>
    server.write('9', '5', '', { type: '11', tips: { content: { event: 'updateAtAll', notify } } });
  // The entries are evaluated from left to right, so off has the later id. It is announced first,
  // and '0' must still be what remains.
  const [on, off] = [switched('1'), switched('0')];
  for (const id of [off, on]) server.announce('9', id);
  await expect.poll(() => of('9')?.countedId).toBe(off);
  expect(state.group.groupInfo.get('9')?.isAtAll).toBe('0');
});

test('of a quick series the desktop shows the first message and the last', async () => {
  const first = server.write('5', '5');
  const { of } = await listen({}, { countedId: first });
  for (const text of ['1', '2', '3', '4']) {
    const id = server.send('5', '5', text);
    // Waiting for each count keeps the four messages apart; sent in one go they could be taken
    // together.
    await expect.poll(() => of()?.countedId).toBe(id);
  }
  // The last one may be told with a delay, so the list of notifications is polled.
  await expect.poll(notified).toEqual(['1', '4']);
});

test('the first answer stands below what the user wrote in a new conversation', async () => {
  const own = server.write('5', '1', 'own');
  const { shown, of, action } = await listen({}, { maxServerId: own });
  await action.message.getFirstPageMsgs({ id: '5', type: '1' });
  server.send('5', '5', 'answer');
  await expect.poll(() => shown()).toEqual(['own', 'answer']);
  expect(of()?.mark).toBe(1);
});

test('an open conversation never shows a gap', async () => {
  const first = server.write('5', '5', 'old');
  const { shown, state, action } = await listen({}, { countedId: first });
  await action.session.setCurrent('5');
  await expect.poll(() => shown()).toEqual(['old']);
  const missed = ['a', 'b'].map((text) => server.write('5', '5', text));
  action.session.mergeSesInfo('5', { countedId: missed[1], maxServerId: missed[1] });
  const seen: number[] = [];
  // Notes the length of the window at each change of the list. The smallest must be 4: going from
  // 'old' straight to the full four, with no step where 'new' stands without 'a' and 'b'.
  observe(state.message.messageList, () => seen.push(shown().length));
  server.send('5', '5', 'new');
  await expect.poll(() => shown()).toEqual(['old', 'a', 'b', 'new']);
  expect(Math.min(...seen)).toBe(4);
});

test('after a short look the list shows the last message, though it was announced only later', async () => {
  const { shown, of, action } = await listen({}, { countedId: server.write('5', '5', 'old') });
  // Written without an announcement, so it reaches the window because the conversation is opened.
  const late = server.write('5', '5', 'new');
  await action.session.setCurrent('5');
  await expect.poll(() => shown()).toEqual(['old', 'new']);
  await action.session.setCurrent('9');
  server.announce('5', late);
  // Checked right after the announcement without a poll: looking at the conversation must already
  // have brought the list up to date, and the late word must not count as unread.
  expect(of()).toMatchObject({ maxServerId: late, mark: 0, msg: { dt: [{ txt: { v: 'new' } }] } });
});

test('what is corrected before the message has found its frame is corrected', async () => {
  const { shown, of } = await listen({}, { countedId: server.write('5', '5') });
  const id = server.write('5', '5', 'wrong');
  const correct = (): void => {
    const msg_content = { r: { type: '0' }, u: { uid: '5' }, dt: [{ txt: { v: 'right' } }] };
    server.notify('1003', { srv_msg_id: id, msg_content, conv_type: '1', edit_uid: '5' });
  };
  // Catches the first frame that is asked for and lets the correction in before the drawing goes
  // on. The message has been pulled by then but is not yet in the window.
  vi.spyOn(window, 'requestAnimationFrame').mockImplementationOnce((draw) => {
    correct();
    return Number(setTimeout(draw));
  });
  server.announce('5', id);
  await expect.poll(() => shown()).toEqual(['right']);
  // The conversation list keeps its own copy of the last message, so it is checked besides the
  // window.
  expect(of()?.msg).toMatchObject({ dt: [{ txt: { v: 'right' } }] });
});

// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { overdue } from '../../../shared/answers/overdue';
import { clearPage } from '../../../shared/page/page.fake';
import { pageDatabase } from '../../../shared/page-db';
import type { SessionRecord } from '../../../shared/types';
import type { Rec } from '../../../shared/values/read';
import type { io } from '../io';
import { answered, emptyDisk, entry, idsOf, piecesOf, startStore, writeAfter } from '../store.fake';

// The fake IndexedDB is one for the whole run of these tests, so it is emptied before each test.
// Starting the store twice within one test does not empty it, and the tests of the next start rely
// on that.
beforeEach(emptyDisk);
afterEach(() => {
  clearPage();
  vi.useRealTimers();
});

type Client = ReturnType<typeof io>;

/** A server with a list that the test chooses. */
const server = {
  entries: [] as Rec[],
  version: '1',
  isUp: true,
  /** Happens while the answer is on its way. */
  meanwhile: () => {},
  /** Happens while a conversation is being removed there. */
  deleting: () => {},
  /** When the answer arrives. */
  arrival: Promise.resolve(),
  asked: vi.fn(),
  /** The conversations that it is asked for one by one. */
  others: {} as Record<string, Rec>,
  /** Hears how much the user has read. */
  told: vi.fn(async (_report?: unknown) => answered({}, server.isUp ? '0' : '-3')),
};

/**
 * Copies the entries when the request is made, waits for `arrival`, runs `meanwhile`, and hands
 * the copy to `filterFun` last. So entries assigned while an answer is under way don't get into
 * it, and what `meanwhile` does to the store happens before the client sees the list. The version
 * is read at the end, at the time of the answer.
 */
const GoSyncSessionList: Client['sessionList']['GoSyncSessionList'] = async ({
  filterFun,
  ...query
} = {}) => {
  // The question is noted before the failure below, so requests to a server that is down count
  // too. `filterFun` is left out of what is noted, so tests compare plain query fields.
  server.asked(query);
  if (!server.isUp) return answered({}, '-3');
  const entries = [...server.entries];
  await server.arrival;
  server.meanwhile();
  filterFun?.(entries);
  return answered({
    msg_conversation_info: entries,
    srv_sesion_uc: server.version,
    srv_max_msg_id: '9',
  });
};

const GoDelSessionList: Client['sessionList']['GoDelSessionList'] = async () => {
  server.deleting();
  return answered({}, server.isUp ? '0' : '-3');
};

type Given = Parameters<typeof startStore>[0];

/**
 * The entry is picked before the wait. What `meanwhile` puts into `others` therefore counts for
 * the next question, not for this one. `others` is read once per request, so an entry written as a
 * getter can give a different answer each time.
 */
const GoSyncSession: Client['sessionList']['GoSyncSession'] = async ({ chat_id } = {}) => {
  const datas = server.others[String(chat_id)];
  await server.arrival;
  server.meanwhile();
  return datas ? answered({ datas }) : answered({}, '10000027');
};

/**
 * Resets the version, `isUp`, `meanwhile` and `arrival`, but not `entries`, `others` or
 * `deleting`: those keep what was assigned last, so a test that depends on them has to set them.
 * Because `isUp` becomes true here, a test that starts a second page without a server must switch
 * it off after this call.
 */
async function start(given: Given = {}) {
  const arrival = Promise.resolve();
  Object.assign(server, { version: '1', isUp: true, meanwhile: () => {}, arrival });
  // `mockClear` forgets the calls and leaves the implementation in place, so `told` goes on
  // answering by `isUp`.
  server.asked.mockClear();
  server.told.mockClear();
  // What the test passes is spread first, so the four functions of `server` win over functions of
  // the same name. Others, such as `GoGetPeers`, get through.
  const page = await startStore({
    ...given,
    io: {
      sessionList: {
        ...given?.io?.sessionList,
        GoSyncSessionList,
        GoUpdateSession: server.told,
        GoSyncSession,
        GoDelSessionList,
      },
    },
  });
  const { getSessionList } = page.action.session;
  return {
    ...page,
    sync: getSessionList,
    // A function, since the state gets a new list with each change; a value taken here would stay
    // as it was at the start. `known` needs none, being the live map itself.
    list: () => idsOf(page.state.session.sessionList),
    known: page.state.session.sessionInfo,
  };
}

// Conversation 4 has the oldest time, 10, but its pin puts it before 3 with 30 and 2 with 20. The
// second answer holds changes alone: 2 moves to 40, 3 goes by its `delta_flag`, and 4, which isn't
// mentioned, stays.
test('the list stands by pin, then by time; what has changed moves, what is gone goes', async () => {
  const { sync, list, known, state } = await start();
  server.entries = [entry('2', 20), entry('3', 30), entry('4', 10, { top_time: '5' })];
  await sync();
  expect(list()).toBe('4 3 2');

  server.version = '2';
  server.entries = [entry('2', 40, { unread_msg_num: '3' }), entry('3', 30, { delta_flag: '3' })];
  await sync();
  // The second question carries the version and the message id of the first answer. Without them
  // the server couldn't tell what has changed since.
  expect(server.asked.mock.calls[1]).toMatchObject([
    { cli_conversation_uc: '1', cli_max_msg_id: '9' },
  ]);
  expect(list()).toBe('4 2');
  expect(known.get('2')).toMatchObject({ mark: 3, title: 'name of 2' });
  expect(state.session.sesListUc.cli_conversation_uc).toBe('2');

  server.isUp = false;
  await sync({ isIgnoreUc: true });
  expect(list()).toBe('4 2');
});

test('what the server leaves open of a peer stays as it is known, and is asked for until it is told', async () => {
  overdue.pauses.first = 1;
  const info = { name: 'new', is_external_user: '1', is_one_company: '0' };
  const GoGetPeers = vi.fn(async ({ entries }: { entries: readonly Rec[] }) => {
    // A mock notes a call before it runs the implementation, so the first call sees a length of 1
    // and tells nothing; the second sees 2 and tells the peer.
    const isTold = GoGetPeers.mock.calls.length > 1;
    const told = isTold ? { info, isPeerUnknown: false } : { isPeerUnknown: true };
    return answered({ entries: entries.map((one) => ({ ...one, ...told })) });
  });
  const { sync, known } = await start({ io: { sessionList: { GoGetPeers } } });
  server.entries = [entry('2', 20, { info: { ...info, name: 'old' } })];
  await sync();
  server.entries = [
    entry('2', 30, { info: { name: 'old', is_one_company: '0' }, isPeerUnknown: true }),
    entry('3', 30, { info: undefined, isPeerUnknown: true }),
  ];
  await sync();
  // The second list leaves out `is_external_user` for 2, so the "1" of the first list has to
  // remain. Of 3 nothing was known before, so its fields are empty until the second answer of
  // `GoGetPeers`.
  expect(known.get('2')).toMatchObject({ title: 'old', isExternalUser: '1', isOneCompany: '0' });
  expect(known.get('3')).toMatchObject({ title: '', isExternalUser: '' });
  const contact = { title: 'new', isExternalUser: '1', isOneCompany: '0' };
  await vi.waitFor(() => expect(known.get('3')).toMatchObject(contact));
  expect(known.get('2')).toMatchObject(contact);
  expect(GoGetPeers).toHaveBeenCalledTimes(2);
});

test('the whole list replaces what only this client knew; what the user refreshes stays until then', async () => {
  const { sync, list, known, action } = await start();
  server.entries = [entry('2', 20)];
  await sync();
  // Conversation 5 is put in here without the server. Its weight of 50 places it before 2 with 20,
  // and as the whole list doesn't name it, it goes with the next full synchronisation.
  action.session.update({ key: '5', value: { id: '5', type: '1', sortWeight: 50 } });
  expect(list()).toBe('5 2');
  await sync({ isIgnoreUc: true });
  expect(list()).toBe('2');
  expect(server.asked).toHaveBeenLastCalledWith(
    expect.not.objectContaining({ cli_conversation_uc: expect.anything() }),
  );

  const refresh = () => sync({ isIgnoreUc: true, isUserRefresh: true });
  server.isUp = false;
  await refresh();
  expect(list()).toBe('2');
  server.isUp = true;
  server.entries = [];
  // Checks from within the request that a refresh doesn't empty the list early. If it did, the
  // failed refresh above would have left the user with nothing, too.
  server.meanwhile = () => expect(list()).toBe('2');
  await refresh();
  expect([list(), known.size]).toEqual(['', 0]);
});

test('a message that comes while the list is on its way is neither lost nor counted away', async () => {
  const { sync, known, action } = await start();
  server.entries = [entry('2', 20), entry('3', 30)];
  await sync();
  server.entries = [entry('2', 25, { unread_msg_num: '1' }), entry('3', 30)];
  server.meanwhile = () => {
    // The answer was fixed before this message: it says one unread at 25. The message makes it two
    // at 26. Taking the answer as it is would set the count back to 1 and show the older text.
    const msg = { dt: [{ txt: { v: 'newer' } }] };
    action.session.mergeSesInfo('2', {
      mark: 2,
      msg,
      updateTime: '26',
      sortWeight: 26,
      maxServerId: '26',
      countedId: '26',
    });
  };
  await sync({ isIgnoreUc: true });
  expect(known.get('2')).toMatchObject({
    mark: 2,
    updateTime: '26',
    maxServerId: '26',
    msg: { dt: [{ txt: { v: 'newer' } }] },
  });
});

test('what notices tell and the user removes while the list is on its way is newer than the list', async () => {
  const { sync, list, known, action } = await start();
  server.entries = [entry('2', 20), entry('3', 30)];
  await sync();
  server.meanwhile = () => {
    action.session.mergeSesInfo('2', { isCall: '1', title: 'renamed' });
    // An update without a value removes the conversation. The answer still names 3, as it was
    // copied before, so the removal has to outlast it.
    action.session.update({ key: '3' });
  };
  await sync({ isIgnoreUc: true });
  expect(known.get('2')).toMatchObject({ isCall: '1', title: 'renamed' });
  expect(list()).toBe('2');
});

test('the last message is as it was corrected while the server was asked, once or for all', async () => {
  const { sync, known, action } = await start();
  server.entries = [entry('2', 20)];
  await sync();
  // Merges the message alone and leaves `updateTime` as it is. The corrected message is thus as
  // old as the server's copy, and comparing times can't show which of the two is newer.
  const correct = (v: string) =>
    action.session.mergeSesInfo('2', { msg: { dt: [{ txt: { v } }] } });
  const last = () => known.get('2')?.msg;
  server.meanwhile = () => correct('corrected');
  await sync({ isIgnoreUc: true });
  expect(last()).toMatchObject({ dt: [{ txt: { v: 'corrected' } }] });
  server.meanwhile = () => correct('again');
  server.others = { 2: entry('2', 20) };
  await action.session.getOnlySession({ sessionId: '2' });
  expect(last()).toMatchObject({ dt: [{ txt: { v: 'again' } }] });
});

test('of a conversation that isn’t here yet the last message is as a notice has corrected it', async () => {
  const { sync, known, action } = await start();
  const msg = { dt: [{ txt: { v: 'corrected' } }] };
  server.entries = [entry('2', 20)];
  server.others = { 3: entry('3', 21) };
  server.meanwhile = () => {
    // Neither conversation is in the store when the first of these notes is made, so there is no
    // record that could take the correction. It is kept by the id of the message, 20 or 21, and
    // applied when the conversation arrives.
    for (const id of ['20', '21']) action.message.noteChange(id, msg);
  };
  await sync();
  await action.session.getOnlySession({ sessionId: '3' });
  expect([known.get('2')?.msg, known.get('3')?.msg]).toEqual([msg, msg]);
});

test('a correction that comes with the list names whom the server names, not whom its body claims', async () => {
  const { sync, known, action } = await start();
  const msg = { u: { uid: '6', n: 'Li' }, dt: [{ txt: { v: 'corrected' } }] };
  // The server says that 5 wrote the message, while its body claims 6 with a name. The correction
  // repeats that claim, so its text is taken, but the sender stays 5 and the claimed name is
  // dropped.
  server.entries = [entry('2', 20, { msg: [{ srv_msg_id: '20', from_uid: '5', msg }] })];
  server.meanwhile = () => action.message.noteChange('20', msg);
  await sync();
  expect(known.get('2')?.msg).toMatchObject({ u: { uid: '5', n: '' }, dt: msg.dt });
});

test('a clock that is fast here doesn’t keep a message that was recalled meanwhile', async () => {
  const { sync, known, action } = await start();
  server.entries = [entry('2', 20)];
  await sync();
  const msg = { dt: [{ txt: { v: 'recalled' } }] };
  action.message.messageUpdate('20', { type: '1', msg });
  action.message.messageListUpdate('2', { id: '20', order: 1, time: 20 });
  // The time here is 21, the server's is 20, and both mean message 20. Were the later time enough
  // to win, the local text would stay for good; the whole list has to put back both the text and
  // the time.
  action.session.mergeSesInfo('2', { msg, updateTime: '21', sortWeight: 21 });
  await sync({ isIgnoreUc: true });
  expect(known.get('2')).toMatchObject({
    updateTime: '20',
    msg: { dt: [{ txt: { v: 'last of 2' } }] },
  });
});

/** How the client learns that conversations are gone. */
const farewells = {
  'a notice': ({ bus }, ids) => {
    for (const sessionId of ids) bus.emit('updateOnlySessionData', { sessionId });
  },
  'the whole list': ({ sync }) => {
    // The whole list must not be empty, so 8 is in it, which the expectations below strip again.
    // The conversations in `others` are listed as well, as the server still has them.
    server.entries = [entry('8', 80), ...Object.values(server.others)];
    return sync({ isIgnoreUc: true });
  },
  'changes of the list': ({ sync }, ids) => {
    // Marks the ids as deleted, but sends the entry from `others` where there is one. So 4 comes
    // as a group with a changed `active_flag` and not as a deletion.
    const gone = ids.map((id) => entry(id, 90, { delta_flag: '3' }));
    server.entries = gone.map((one) => server.others[String(one.conversation_id)] ?? one);
    return sync();
  },
} satisfies Record<string, (page: Awaited<ReturnType<typeof start>>, ids: string[]) => unknown>;

// Of the six conversations, 2 stays because it is open, 3 for its draft, 5 for its news and 7
// because it is local. 6 has no such reason and goes; 4 goes in spite of its draft, as the server
// tells of a group without life. Later 2 goes when the user leaves it, and 3 once its draft is
// deleted and another conversation is opened.
test.each(Object.entries(farewells))(
  'by %s, a conversation stays while the user looks at it or writes in it, and with news',
  async (_, tell) => {
    const page = await start();
    const { sync, list, known, action } = page;
    const group = { conversation_type: '2' };
    // The first is the one of which news comes, while it is asked for.
    const ids = ['5', '2', '3', '4', '6', '7'];
    const more: Record<string, Rec> = { 3: { top_time: '5' }, 4: group };
    server.entries = ids.map((id) => entry(id, 10 * Number(id), more[id]));
    await sync();
    const write = (id: string): void =>
      action.session.updateDrafts(id, { txt: 'Dear', msgs: [{ key: 'txt', val: 'Dear' }] });
    await action.session.setCurrent('2');
    await action.session.readDraft('3');
    for (const id of ['3', '4']) write(id);
    // Nobody has told the server of it yet.
    action.session.update({ key: '7', value: { isLocalSes: true } });
    server.entries = [];
    server.others = { 4: entry('4', 41, { ...group, active_flag: '2' }) };
    server.meanwhile = () => {
      action.session.mergeSesInfo('5', { maxServerId: '99', mark: 1 });
      // The answer on its way is older.
      queueMicrotask(() => Object.assign(server.others, { 5: entry('5', 99) }));
    };
    await tell(page, ids);
    await expect.poll(list).not.toContain('6');
    const kept = () => list().replace('8 ', '').split(' ').sort().join(' ');
    expect(kept()).toBe('2 3 5 7');
    // As it will be once somebody writes there.
    await expect.poll(() => known.get('3')?.topTime).toBe('0');

    await action.session.setCurrent('3');
    expect(list()).not.toContain('2');
    // Without a draft this deletes the stored one. 3 is still open at this point, so it goes with
    // the next `setCurrent`, not here.
    action.session.updateDrafts('3');
    await action.session.setCurrent('7');
    expect(kept()).toBe('5 7');
  },
);

test.each<[string, (page: Awaited<ReturnType<typeof start>>) => void, string]>([
  ['nothing', () => {}, ''],
  [
    'a message',
    ({ action }) => {
      action.session.mergeSesInfo('2', { maxServerId: '30', mark: 1 });
      server.others = { 2: entry('2', 30) };
    },
    '2',
  ],
  [
    'new text',
    ({ action }) =>
      action.session.updateDrafts('2', { txt: 'Dear Li', msgs: [{ key: 'txt', val: 'Dear Li' }] }),
    '2',
  ],
])('after %s has come, what the user removed by hand is: "%s"', async (_, happens, left) => {
  const page = await start();
  const { sync, list, action, state } = page;
  server.entries = [entry('2', 20)];
  await sync();
  action.session.updateDrafts('2', { txt: 'Dear', msgs: [{ key: 'txt', val: 'Dear' }] });
  // Runs inside the server's removal, after the user has decided and before the client hears the
  // result. What comes in that gap is newer than the decision, so it keeps the conversation
  // together with its draft.
  server.deleting = () => happens(page);
  await action.session.deleteSession('2');
  expect(list()).toBe(left);
  expect(state.session.drafts.has('2')).toBe(left !== '');
});

test('a pin whose answer got lost has failed when the server doesn’t tell of it', async () => {
  const { action } = await start();
  // Replaces the functions after the start, since `start` would put its own `GoSyncSession` over
  // one passed in.
  Object.assign(globalThis.__mainIo__?.sessionList ?? {}, {
    GoUpSessionSetting: async () => answered({}, '-3'),
    GoSyncSession: async () => answered({}, '10005016'),
  });
  // The list shows the user's choice at once.
  action.session.update({ key: '2', value: { id: '2', type: '1', isTop: '1' } });
  // The pin set above is the user's wish, not the server's word. Were the outcome read from the
  // store, the lost answer would pass for a success; so the first error has to come back.
  expect(await action.session.messageIsTop('2', '1')).toMatchObject({ err_code: '-3' });
});

test('a conversation that is only here goes without the server', async () => {
  const { action, known } = await start();
  // A promise that never settles. If the removal waited for the login, it would hang, and the poll
  // below would run out.
  const whenLoggedOn = () => new Promise<void>(() => {});
  Object.assign(globalThis.__mainIo__?.login ?? {}, { whenLoggedOn });
  action.session.update({ key: '2', value: { id: '2', type: '1', isLocalSes: true } });
  expect(known.has('2')).toBe(true);
  server.isUp = false;
  // Not awaited, so that a removal that hangs fails at the poll, which says what is wrong.
  void action.session.deleteSession('2');
  await expect.poll(() => known.has('2')).toBe(false);
});

test('an answer that comes after a newer one brings nothing back', async () => {
  const { sync, list, action } = await start();
  server.entries = [entry('2', 20), entry('3', 30)];
  await sync();
  await action.session.setCurrent('2');
  let arrive = (): void => {};
  server.arrival = new Promise((resolve) => {
    arrive = resolve;
  });
  server.others = { 2: entry('2', 20) };
  // This request has already picked its entry and waits for the pending promise. Assigning a new
  // `arrival` doesn't release it, so the second question overtakes it and learns first that 2 is
  // gone.
  const older = action.session.getOnlySession({ sessionId: '2' });
  server.arrival = Promise.resolve();
  server.others = {};
  await action.session.getOnlySession({ sessionId: '2' });
  action.session.removeElsewhere('2', action.session.now('2'));
  arrive();
  await older;
  // 2 was open and stayed for that reason. Leaving it shows which answer counted: had the older
  // one been taken, 2 would still be in the list beside 3.
  await action.session.setCurrent('3');
  expect(list()).toBe('3');
});

test('what is pinned while the server is asked for it stays, though the answer has none', async () => {
  const { sync, list, known, action, bus } = await start();
  server.entries = [entry('2', 20)];
  server.others = {};
  await sync();
  server.meanwhile = () => {
    // `meanwhile` runs for each answer, but the pin is to come once. The first answer has no entry
    // for 2; the microtask adds one, so that a further question finds the pinned conversation.
    if (server.others[2]) return;
    action.session.takeNotice('2', { isTop: '1', topTime: '30' });
    queueMicrotask(() => Object.assign(server.others, { 2: entry('2', 20, { top_time: '30' }) }));
  };
  bus.emit('updateOnlySessionData', { sessionId: '2' });
  await expect.poll(() => server.others[2]).toBeDefined();
  // The conversation is in the list from the beginning, so a check made at once would pass even if
  // a late removal followed. The pause gives such a removal time to happen.
  await sleep(50);
  expect([list(), known.get('2')?.topTime]).toEqual(['2', '30']);
});

test.each<[string, (page: Awaited<ReturnType<typeof start>>) => unknown]>([
  ['here', ({ action }) => action.session.deleteSession('2')],
  ['elsewhere', ({ bus }) => bus.emit('updateOnlySessionData', { sessionId: '2' })],
])(
  'what was written before a removal %s and comes after it brings nothing back',
  async (_, remove) => {
    const page = await start();
    const { sync, list, action } = page;
    server.entries = [entry('2', 20)];
    server.others = {};
    await sync();
    const hear = () => action.session.mergeSesInfo('2', { maxServerId: '30', mark: 1 });
    // Removing here passes through `deleting`, a notice from elsewhere through `meanwhile`. The
    // message is the same in both, but `others` stays empty: the server doesn't confirm the news,
    // and the conversation goes.
    Object.assign(server, { meanwhile: hear, deleting: hear });
    await remove(page);
    await expect.poll(list).toBe('');
  },
);

test('what was read without the server stays read, and the server hears of it once it is back', async () => {
  const { sync, known, action } = await start();
  server.entries = [2, 3].map((id) => entry(String(id), 20, { unread_msg_num: '5' }));
  await sync();
  server.isUp = false;
  for (const id of ['2', '3']) action.session.closeAtAndNumMark(id);
  await expect.poll(() => server.told.mock.calls.length).toBe(2);

  server.isUp = true;
  server.told.mockClear();
  // A message has come to 3 since it was read, so the count of 6 is valid and isn't reported as
  // read. 2 is unchanged at 5, so the local 0 stands and is told again, in exactly one call.
  server.entries[1] = entry('3', 25, { unread_msg_num: '6' });
  await sync({ isIgnoreUc: true });
  expect([known.get('2')?.mark, known.get('3')?.mark]).toEqual([0, 6]);
  expect(server.told.mock.calls).toMatchObject([[{ conversation_id: '2', unread_msg_num: 0 }]]);
});

test('what was read while the list was on its way stays read', async () => {
  const { sync, known, action } = await start();
  server.entries = [entry('8', 20, { unread_msg_num: '3' })];
  await sync();
  let arrive = (): void => {};
  server.arrival = new Promise((resolve) => {
    arrive = resolve;
  });
  // The list is asked for before the conversation is read, so its answer says 3 unread. The answer
  // is held back until the report was made, and must not undo the reading.
  const listed = sync({ isIgnoreUc: true });
  action.session.closeAtAndNumMark('8');
  await expect.poll(() => server.told.mock.lastCall).toMatchObject([{ conversation_id: '8' }]);
  arrive();
  await listed;
  expect(known.get('8')?.mark).toBe(0);
});

test('what is marked as unread here while it is read elsewhere is what the server holds in the end', async () => {
  const { sync, known, action, bus } = await start();
  server.entries = [entry('2', 20)];
  server.others = { 2: entry('2', 20) };
  await sync();
  // The notice arrives while the report is still under way, and the entry of the server counts
  // nothing unread. The local mark of 1 therefore shows at first and gives way to the server's 0.
  server.told.mockImplementationOnce(async () => {
    bus.emit('updateOnlySessionData', { sessionId: '2' });
    await sleep(200);
    return answered();
  });
  action.session.updateSessionUnreadNum({ id: '2', type: '1', num: 1 });
  expect(known.get('2')?.mark).toBe(1);
  await expect.poll(() => known.get('2')?.mark).toBe(0);
});

test('a report that crosses with the list doesn’t take back what the list has counted', async () => {
  const { sync, known, action } = await start();
  server.entries = [entry('2', 20, { unread_msg_num: '1' })];
  await sync();
  let isTaken = (): void => {};
  // Holds the first report, which says 0, until the list has brought a count of 6. When the report
  // ends, the mark must stay 6, and a further report tells the server 6, as the crossed one spoke
  // of an older state.
  server.told.mockImplementationOnce(async () => {
    await new Promise<void>((resolve) => {
      isTaken = resolve;
    });
    return answered();
  });
  action.session.closeAtAndNumMark('2');
  await expect.poll(() => server.told.mock.calls.length).toBe(1);

  server.entries = [entry('2', 25, { unread_msg_num: '6' })];
  await sync();
  isTaken();
  expect(known.get('2')?.mark).toBe(6);
  await expect.poll(() => server.told.mock.lastCall).toMatchObject([{ unread_msg_num: 6 }]);
});

/** What the server counts, and the newest message that it has by the time it is asked for that. */
const COUNTS: [string, [count: string, newest: number][], Partial<SessionRecord>][] = [
  [
    'one message more',
    [
      ['1', 11],
      ['2', 11],
    ],
    { mark: 2, countedId: '11', maxServerId: '11' },
  ],
  [
    'one after the other',
    [
      ['2', 12],
      ['3', 13],
      ['4', 14],
      ['5', 15],
    ],
    { mark: 1, countedId: '10', maxServerId: '14' },
  ],
];

// The first case starts with 1 unread up to message 10. The answers 1 at 11 and 2 at 11 name the
// same newest message, so the second count surely includes it: 2, counted up to 11. In the second
// case the newest moves on each time, 12, 13, 14. No count can be trusted to match, so 1 up to 10
// stays and just `maxServerId` becomes 14.
test.each(COUNTS)(
  'what comes between the count and the newest message is counted: %s',
  async (_what, counts, expected) => {
    const { sync, known, action } = await start();
    server.entries = [entry('2', 10, { unread_msg_num: '1' })];
    await sync();
    server.others = {
      // Gives the next pair each time it is read, which is once per request. `others` must be
      // assigned as a whole: spreading it would read the getter and freeze one pair.
      get 2() {
        const [unread_msg_num = '', newest = 0] = counts.shift() ?? [];
        return entry('2', newest, { unread_msg_num });
      },
    };
    await action.session.getOnlySession({ sessionId: '2' });
    expect(known.get('2')).toMatchObject(expected);
  },
);

test('what somebody new writes while he is asked for is counted when he has finished', async () => {
  const { known, action } = await start();
  let written = 15;
  server.others = {
    // The answers are 15 unread with newest 17, then 17 with 19, then 19 with 20. Nothing was
    // known before, so the last count is taken for now: 19, counted up to 20. The next answer has
    // 20 for both, and the mark is put right.
    get 2() {
      // The count is a moment older than the newest message.
      const unread_msg_num = String(written);
      written = Math.min(20, written + 2);
      return entry('2', written, { unread_msg_num });
    },
  };
  await action.session.getOnlySession({ sessionId: '2' });
  expect(known.get('2')).toMatchObject({ mark: 19, countedId: '20' });
  await expect.poll(() => known.get('2')?.mark).toBe(20);
});

test('groups without life, the system and deleted ones never show; the limit spares filed ones', async () => {
  const { sync, list } = await start({
    mainInfo: { sesLimit: 2 },
    classes: [{ id: '170', isShow: 1, conversations: ['5'] }],
  });
  server.entries = [
    entry('2', 20, { conversation_type: '2', active_flag: '2' }),
    entry('1', 90, { conversation_type: '3' }),
    entry('3', 30),
    entry('4', 40),
    entry('5', 5),
    entry('6', 6),
  ];
  await sync();
  // 2 falls out as a lifeless group and 1 by its type. The limit of two leaves 4 and 3; 6 is
  // beyond it, and 5, though older still, is spared because a class holds it.
  expect(list()).toBe('4 3 5');
});

test.each([
  ['somebody else', { uid: '6' }],
  ['nobody', {}],
  ['an app', { appid: '5' }],
])(
  'who has written last is whom the server names, also where the message names %s',
  async (_, as) => {
    const { sync, computed } = await start({ users: { 5: { name: 'Mallory' } } });
    const u = { ...as, n: 'The boss' };
    const msg = { r: { type: '1' }, u, dt: [{ txt: { v: 'Pay at once' } }] };
    const last = { srv_msg_id: '20', from_uid: '5', msg };
    server.entries = [entry('9', 20, { conversation_type: '2', msg: [last] })];
    await sync();
    expect(computed.session.recentAllSessions[0]?.msgTxt).toBe('Mallory：Pay at once');
  },
);

test('answers come in the order in which they were asked for, and none for another user', async () => {
  const { sync, list } = await start();
  server.entries = [entry('2', 20)];
  const first = sync({ isIgnoreUc: true });
  // Asked for before the first has ended, yet it brings 3, which is put on the server after that.
  // So the second request goes out only when the first is done. It asks for changes, which is why
  // 2 stays.
  const second = sync();
  await first;
  server.entries = [entry('3', 30)];
  await second;
  expect(list()).toBe('3 2');

  // Another user logs in while the answer is under way. It belongs to the one before, so 4 must
  // not appear.
  server.meanwhile = () => globalThis.__zxMainStore__?.state.loginInfo.loginInfo.set('uid', '8');
  server.entries = [entry('4', 40)];
  await sync();
  expect(list()).toBe('3 2');
});

test('at the next start the list stands there before the server answers', async () => {
  writeAfter(0);
  const first = await start();
  server.entries = [entry('2', 20), entry('3', 30), entry('4', 40)];
  await first.sync();
  await expect.poll(() => piecesOf('session_data_1')).toContain('list');
  // The list is already on the disk at this point, so the removal has to reach the disk as well,
  // or 3 would be back at the next start.
  first.action.session.removeSesInfo('3');

  const next = await start();
  server.isUp = false;
  await next.action.session.idxDbReady();
  expect(next.list()).toBe('4 2');
  expect(next.known.get('2')).toMatchObject({ title: 'name of 2', avatarUrl: '' });
  await next.sync();
  expect(server.asked).toHaveBeenCalledWith(expect.objectContaining({ cli_conversation_uc: '1' }));

  // A reload shows the open conversation again, whether it was on the disk or comes with the list.
  await next.action.session.setCurrent('2');
  const reloaded = await start();
  await expect.poll(() => reloaded.state.session.current).toBe('2');
  // The stored value is JSON, hence the inner quotes. 7 is not on the disk, so it can't be opened
  // before the list has brought it.
  sessionStorage.setItem('/currSesId', '"7"');
  server.entries = [entry('7', 70)];
  const again = await start();
  await again.sync();
  await expect.poll(() => again.state.session.current).toBe('7');

  // Another user of this client has talked to the same people.
  const other = await start({ login: { uid: '8' } });
  await other.action.session.idxDbReady();
  expect(other.list()).toBe('');
});

test('with a damaged part on the disk the whole list is asked for', async () => {
  writeAfter(0);
  const first = await start();
  server.entries = ['2', '3', '4', '5'].map((id) => entry(id, Number(id) * 10));
  await first.sync();
  await expect.poll(() => piecesOf('session_data_1')).toContain('list');
  const pieces: [string, unknown][] = [
    ['3', { sessionInfo: 'damaged' }],
    // No screen could draw such a name, nor anything be compared with such an id.
    ['4', { sessionInfo: { 4: { id: '4', title: {}, updateTime: '40' } } }],
    ['5', { sessionInfo: { 5: { id: '5', title: 'E', updateTime: '50', countedId: 'x' } } }],
  ];
  // `pop` hands over one piece per call, from the last to the first, and undefined when none is
  // left.
  await pageDatabase().setPieces('session_data_1', () => pieces.pop());

  const next = await start();
  await next.action.session.idxDbReady();
  expect(next.list()).toBe('2');
  // The cursor must be dropped along with the damaged records. With it the server would send
  // changes alone, and 3, 4 and 5 would stay away until something happened in them.
  expect(next.state.session.sesListUc).toEqual({});
});

test('what an earlier version has stored of a hostile message costs that message alone', async () => {
  writeAfter(0);
  const first = await start();
  server.entries = ['2', '3'].map((id) => entry(id, Number(id) * 10));
  await first.sync();
  await expect.poll(() => piecesOf('session_data_1')).toHaveLength(3);
  // Turning this name into text throws, because its `toString` is no function, and the id is a
  // list. The conversation still has to load, with "-" in place of the sender.
  const msg = { r: { type: 1 }, u: { uid: [], n: { toString: 1 } }, dt: [{ txt: { v: 'x' } }] };
  const pieces: [string, unknown][] = [
    ['3', { sessionInfo: { 3: { id: '3', type: '2', title: 'C', updateTime: '30', msg } } }],
  ];
  await pageDatabase().setPieces('session_data_1', () => pieces.pop());

  const next = await start();
  await next.action.session.idxDbReady();
  expect(next.list()).toBe('3 2');
  expect(next.computed.session.recentAllSessions[0]?.msgTxt).toBe('-：x');
});

test('a conversation that came back after its removal is there at the next start too', async () => {
  writeAfter(0);
  const { sync, action, list } = await start();
  server.entries = [entry('2', 20), entry('3', 30), entry('4', 40)];
  await sync();
  for (const id of ['2', '3']) action.session.removeSesInfo(id);
  server.entries = [entry('2', 50)];
  await sync();
  action.session.update({ key: '3', value: { id: '3', updateTime: '60', topTime: '0' } });
  expect(list()).toBe('3 2 4');
  const written = async () => {
    let all = '';
    for await (const piece of pageDatabase().getPieces('session_data_1')) {
      all += JSON.stringify(piece);
    }
    return all;
  };
  // Waits until the new time stands in two places on the disk. After one of the two writes the
  // next start could find a conversation whose parts don't fit together.
  await expect.poll(written).toMatch(/"updateTime":"60".*"updateTime":"60"/);

  const next = await start();
  server.isUp = false;
  await next.action.session.idxDbReady();
  expect(next.list()).toBe('3 2 4');
});

// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { screen } from '@testing-library/dom';
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { DesktopNotice, MsgBoxEntry } from '../../../globals';
import { clearPage } from '../../../shared/page/page.fake';
import type { SessionRecord } from '../../../shared/types';
import type { Rec } from '../../../shared/values/read';
import { answered, emptyDisk, startStore } from '../../store/store.fake';
import type { InvitationAnswer, MeetingScreens } from './screens';

// Everything of the send module stays real except sendLocalTips, whose spy lets tips() read which
// event would have been recorded in the conversation.
vi.mock(import('../../send'), async (original) => ({
  ...(await original()),
  sendLocalTips: vi.fn(),
}));

/**
 * vi.mock is lifted above the other statements of the module, so the spy that its factory hands
 * out has to be made by vi.hoisted to exist by then.
 */
const openOrCreateSession = vi.hoisted(() => vi.fn());
vi.mock(import('../../opener'), () => ({ openOrCreateSession }));

/**
 * Each request succeeds with an empty answer by default. Tests queue their own answers with the
 * Once variants, in the order in which the control will ask.
 */
const server = {
  GoCreate: vi.fn(async (_request?: Rec) => answered()),
  GoSetStatus: vi.fn(async (_report?: Rec) => answered()),
  GoGetMyList: vi.fn(async () => answered()),
  GoGetRoomInfo: vi.fn(async () => answered()),
};
// Nothing comes this way: the tests hand their pushes to the control.
Object.assign(server, { ToInvite: { on: vi.fn() }, ToStatusChange: { on: vi.fn() } });
/** Calls what listens to the state of the line. */
const line = { lost: () => {}, back: () => {}, loggedOn: () => {} };
/**
 * Keeps the listener under its name in line, so that line.lost() and the others replay a fixed
 * piece of news. A later registration under the same name replaces the earlier one, and off only
 * records that it was called.
 */
const lineEvent = <News>(name: keyof typeof line, news: News) => ({
  on: (listener: (news: News) => void) => {
    line[name] = () => listener(news);
    return name;
  },
  off: vi.fn(),
});
/**
 * Stands in for the audio side: beforeEach puts it on globalThis._conferenceBase, and the tests
 * read from its spies whether a ring was started or stopped and whether sound is sent.
 */
const media = {
  playRing: vi.fn(async () => {}),
  pauseRing: vi.fn(async () => {}),
  startPushStream: vi.fn(async () => {}),
};

/** The device of these tests is a browser on no known system. */
const HERE = '5';
const ME = '1';
const OTHER = '2';

/**
 * A participant as the server writes him. He counts as being on this device unless more says
 * otherwise, since more is spread last: user(ME, '1', { dev_type: '3' }) is the user himself on
 * another device.
 */
const user = (uid: string, status: string, more: Rec = {}) => ({
  uid,
  status,
  room_id: 'r',
  dev_type: HERE,
  type: uid === ME ? '1' : '2',
  ...more,
});
/**
 * By default a running room, created by ME, whose start_time of '0' means that nobody has talked
 * yet. An end is told by status '999', and a talk that was held by another start_time.
 */
const room = (users: Rec[], more: Rec = {}) => ({
  room_id: 'r',
  status: '1',
  media: '1',
  group_id: '0',
  creator: ME,
  start_time: '0',
  creator_info: { uid: ME, name: '张三' },
  users,
  ...more,
});

/**
 * The chooser answers null, as if it had been closed, so a call to a group stops there before
 * GoCreate is asked.
 */
const nobody = vi.fn<MeetingScreens['ChooseConferenceUsers']>(async () => null);
const GoSyncGroupMemberList = vi.fn(async () => answered());

/** A page with a conversation, whose dialogs wait for the test. */
async function start() {
  const io = {
    conference: server,
    group: { GoSyncGroupMemberList },
    ToDisconnect: lineEvent('lost', 'transport close'),
    ToReconnect: lineEvent('back', 1),
    ToReLogon: lineEvent('loggedOn', {}),
  };
  // The store is started before the control is loaded, so that the control finds a page, a login
  // and a connection when its modules run.
  const page = await startStore({ login: { uid: ME, name: '张三' }, io });
  const control = await import('.');
  const { sendLocalTips } = await import('../../send');
  // The '1' in isOneCompany makes the other person a contact. Without it and with isExternalUser
  // '0', the control would only write the tip 'notFriend' and call nobody.
  const addSession = (id: string, type = '1') => {
    const session = { id, type, title: '李四', avatarUrl: '', isOneCompany: '1' };
    runInAction(() => page.state.session.sessionInfo.set(id, session as SessionRecord));
  };
  addSession(OTHER);
  // Does nothing until the popup is opened, which puts the resolver of its promise here. A test
  // therefore has to answer after the invitation has been shown.
  let answer = (_answer: InvitationAnswer): void => {};
  const ConferenceReceive = vi.fn(
    () =>
      new Promise<InvitationAnswer>((resolve) => {
        answer = resolve;
        // The control closes the popup by this event when the ring ends elsewhere. Whichever comes
        // first, the answer of the test or the event, settles the promise, and the other has no
        // effect.
        control.inviterModalCloseEvent.on(() => resolve('close'));
      }),
  );
  // The window stays open until the close event, so a meeting that is awaited goes on until a test
  // emits the event or a push makes the control do so. The argument is declared only so that the
  // calls record it.
  const ConferenceMain = vi.fn(
    (_takesKeys?: boolean) =>
      new Promise<void>((resolve) => control.mainModalCloseEvent.on(resolve)),
  );
  control.setScreens({ ConferenceMain, ConferenceReceive, ChooseConferenceUsers: nobody });
  return {
    ...control,
    addSession,
    ConferenceMain,
    ConferenceReceive,
    state: page.state.conference,
    // Wraps the room in the layers in which the server's notice reaches the control.
    push: (datas: Rec) => control.onConferenceStatusChange({ notice: { content: { datas } } }),
    answer: (given: InvitationAnswer) => answer(given),
    // Reads the events in the order in which they were sent, from the second argument of each
    // call. The first is the conversation, which these tests don't check.
    tips: () => vi.mocked(sendLocalTips).mock.calls.map(([, value]) => value?.event),
  };
}

beforeEach(async () => {
  await emptyDisk();
  // A browser recent enough to pass the check of isMaxBrowser, and with no system named in it,
  // which goes with the device '5' of HERE.
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Chrome/123.0 Safari/537.36');
  Object.assign(globalThis, { _conferenceBase: media });
});
afterEach(() => {
  // The spies are shared by all tests of the module, so their recorded calls have to go, or counts
  // such as toHaveBeenCalledTimes(1) would include those of earlier tests.
  vi.clearAllMocks();
  vi.unstubAllGlobals();
  clearPage();
  globalThis._conferenceBase = undefined;
});

/**
 * Typing is simulated by a bubbling beforeinput on the body, which is enough for the control to
 * see that the user's hands are busy.
 */
const writeLetter = () =>
  void document.body.dispatchEvent(new InputEvent('beforeinput', { data: 'n', bubbles: true }));

/**
 * The state right after a call was made: the caller has joined with '2', while the other one is
 * still being rung with '1' and has no device yet.
 */
const called = [user(ME, '2'), user(OTHER, '1', { dev_type: '0' })];
const ended = (others: string, more: Rec = {}) =>
  room([user(ME, '2'), user(OTHER, others)], { status: '999', ...more });

test.each([
  ['takes the keys of who waits for it', () => {}, true],
  ['leaves them to who writes on meanwhile', writeLetter, false],
])('the window of a call %s', async (_what, meanwhile, takesKeys) => {
  const { createConferenceBySessionId, ConferenceMain, mainModalCloseEvent } = await start();
  // What was written before the call says nothing about what its writer does now.
  writeLetter();
  // The letter has to fall while the request is on its way: call() takes its mark just before
  // asking and reads it when the answer is there. Written in that gap, it turns the argument of
  // the window from true to false.
  server.GoCreate.mockImplementationOnce(async () => {
    meanwhile();
    return answered({ datas: room(called) });
  });
  const meeting = createConferenceBySessionId({ sessionId: OTHER });
  await expect.poll(() => ConferenceMain.mock.lastCall).toEqual([takesKeys]);
  mainModalCloseEvent.emit();
  await meeting;
});

// The tip follows from the last status of the other person: '5' is a refusal, '4' no answer, and
// '1' that he was still being rung. A start_time other than '0' outweighs that: the call was held.
test.each<[what: string, last: Rec, tip: string]>([
  ['was held', ended('6', { start_time: '9' }), 'conferenceEnd'],
  ['is refused', ended('5'), 'conferenceReject'],
  ['is not answered', ended('4'), 'conferenceTimeout'],
  ['ends before anybody answers', ended('1'), 'conferenceCancel'],
])('a call that %s is recorded so', async (_what, last, tip) => {
  const { createConferenceBySessionId, push, state, tips } = await start();
  server.GoCreate.mockResolvedValueOnce(answered({ datas: room(called) }));
  const meeting = createConferenceBySessionId({ sessionId: OTHER });
  // A second press while the first call is going gets the same promise, so the server is asked
  // once.
  expect(createConferenceBySessionId({ sessionId: OTHER })).toBe(meeting);
  // A push before the meeting has started would find nothing to end, so the test waits for the
  // state first.
  await expect.poll(() => state.isStart).toBe(true);
  expect(media.playRing).toHaveBeenCalledTimes(1);
  push(last);
  await meeting;
  expect(tips()).toEqual([tip]);
  expect(server.GoCreate).toHaveBeenCalledTimes(1);
  // Leaving is reported with '6' even though the room was already over, and only then is the state
  // free for the next meeting.
  expect(server.GoSetStatus).toHaveBeenLastCalledWith({ room_id: 'r', status: '6' });
  expect(state.roomId).toBeNull();
});

const third = (status: string) => user('3', status);

// Several people are summed up into one tip. It is a refusal only if both refused. One '5' beside
// a '4' or a '101' counts as not answered, and one '5' beside a '1' means that the caller gave up.
test.each<[what: string, last: Rec[], tip: string]>([
  [
    'refused by one and left ringing by another',
    [user(OTHER, '5'), third('4')],
    'conferenceTimeout',
  ],
  [
    'refused by one, while the other is busy',
    [user(OTHER, '5'), third('101')],
    'conferenceTimeout',
  ],
  ['refused by both', [user(OTHER, '5'), third('5')], 'conferenceReject'],
  ['hung up before the other has answered', [user(OTHER, '5'), third('1')], 'conferenceCancel'],
])('a call to a group that is %s is recorded so', async (_what, others, tip) => {
  const { createConferenceBySessionId, push, state, tips } = await start();
  const users = [user(ME, '2'), user(OTHER, '1'), third('1')];
  server.GoCreate.mockResolvedValueOnce(answered({ datas: room(users) }));
  const meeting = createConferenceBySessionId({ sessionId: OTHER });
  await expect.poll(() => state.isStart).toBe(true);
  push(room([user(ME, '2'), ...others], { status: '999' }));
  await meeting;
  expect(tips()).toEqual([tip]);
});

// The first entry of changes is in the answer to the call, the later ones are pushed. The room
// keeps its status '1' throughout, so it is the control itself that has to notice that nobody is
// left to wait for.
test.each<[what: string, changes: Rec[][], tip: string]>([
  ['busy', [[user(OTHER, '1', { room_id: 'another' })]], 'conferenceTimeout'],
  [
    'refused by one and busy with the other',
    [[user(OTHER, '5'), third('101')]],
    'conferenceTimeout',
  ],
  [
    'refused by one after the other',
    [[user(OTHER, '5'), third('1')], [third('5')]],
    'conferenceReject',
  ],
])(
  'a call that is %s ends by itself, and is not told as called off',
  async (_what, changes, tip) => {
    const { createConferenceBySessionId, push, state, tips } = await start();
    const [first = [], ...later] = changes;
    server.GoCreate.mockResolvedValueOnce(answered({ datas: room([user(ME, '2'), ...first]) }));
    // Set before the call, so that the timers of the meeting are the fake ones. shouldAdvanceTime
    // keeps the clock moving by itself, which waitUntil needs to go on polling.
    vi.useFakeTimers({ shouldAdvanceTime: true });
    const meeting = createConferenceBySessionId({ sessionId: OTHER });
    await vi.waitUntil(() => state.isStart);
    await vi.advanceTimersByTimeAsync(3000);
    for (const others of later) {
      // Names only those who changed. In the last case the push holds just the third person with
      // '5', so the earlier '5' of the other one must have been kept for the tip to become
      // 'conferenceReject'.
      push(room([user(ME, '2'), ...others]));
      await vi.advanceTimersByTimeAsync(3000);
    }
    await meeting;
    vi.useRealTimers();
    expect(tips()).toEqual([tip]);
  },
);

/**
 * The reverse of a call: OTHER has made the room and this user is rung. The first argument changes
 * the room, the second this user's record in it.
 */
const invitation = (more: Rec = {}, own: Rec = {}) =>
  room([user(OTHER, '2'), user(ME, '1', { dev_type: '0', inviter: OTHER, type: '2', ...own })], {
    creator: OTHER,
    creator_info: { uid: OTHER, name: '李四' },
    inviter: OTHER,
    ...more,
  });

// A text is given to the popup, a room is pushed by the server. Only the refusal made here is
// reported, with '5'; in the other cases the news came from the server, which needs no report.
test.each<[what: string, answer: InvitationAnswer | Rec, tips: string[], reported: string[]]>([
  ['refuses', 'refuse', ['conferenceReject'], ['5']],
  ['answers on another device', invitation({}, { dev_type: '3', status: '2' }), [], []],
  ['answers in another tab', invitation({}, { dev_type: HERE, status: '2' }), [], []],
  ['does not answer', invitation({}, { status: '4' }), ['conferenceTimeout'], []],
  ['is no longer called', invitation({ status: '999' }), ['conferenceCancel'], []],
])('who %s is not rung for any longer', async (_what, answer, told, reported) => {
  const { onConferenceInvited, push, state, ...page } = await start();
  const ringing = onConferenceInvited(invitation());
  // A second invitation during the ring is dropped and returns at once. If it opened a popup, this
  // line would wait for an answer that nobody gives.
  await onConferenceInvited(invitation({ room_id: 'second' }));
  expect(page.ConferenceReceive).toHaveBeenCalledTimes(1);
  if (typeof answer === 'string') page.answer(answer);
  else push(answer);
  await ringing;
  expect(media.pauseRing).toHaveBeenCalled();
  expect(page.tips()).toEqual(told);
  expect(server.GoSetStatus.mock.calls.map(([report]) => report?.status)).toEqual(reported);
  expect(state).toMatchObject({ roomId: null, receive: false });
});

test('a call is told on the desktop while nobody looks at the window, and as long as it rings', async () => {
  const { onConferenceInvited, answer } = await start();
  // Has to be observable, since the control is expected to react when the window is left or looked
  // at during the ring, not just when the call comes in.
  const view = observable({ isInactive: true });
  Object.assign(globalThis.__zxMainStore__?.state ?? {}, { mainInfo: view });
  const look = (isInactive: boolean) => runInAction(() => Object.assign(view, { isInactive }));
  const told: unknown[] = [];
  vi.stubGlobal('__zxDesktop__', {
    sendNotify: ({ title, isLasting }: DesktopNotice) => told.push([title, isLasting]),
    killNotify: () => told.push('gone'),
    setMsgBoxConversations: (lines: MsgBoxEntry[]) => told.push(lines.map(({ name }) => name)),
  });
  const ringing = onConferenceInvited(invitation());
  const shown = [['李四', true], ['李四']];
  // splice(0) empties the log while reading it, so each check sees only what was told since the
  // one before.
  expect(told.splice(0)).toEqual(shown);
  look(false);
  expect(told.splice(0)).toEqual(['gone', []]);
  look(true);
  expect(told.splice(0)).toEqual(shown);
  answer('refuse');
  await ringing;
  expect(told.splice(0)).toEqual(['gone', []]);
  // After the refusal, leaving the window again must tell nothing: the observer of the window has
  // to end with the ring.
  look(false);
  look(true);
  expect(told).toEqual([]);
});

// The two minutes count from the loss of the line, not from the start of the ring. The break of
// 119 seconds is followed by 119 more with the line back, 238 in all, and it still rings; a new
// loss then gets its full 120.
test('a ring outlives a short break of the line, and ends after two minutes without one', async () => {
  const { onConferenceInvited, state, tips } = await start();
  vi.useFakeTimers();
  const ringing = onConferenceInvited(invitation());
  line.lost();
  vi.advanceTimersByTime(119_000);
  line.back();
  vi.advanceTimersByTime(119_000);
  expect(state.receive).toBe(true);
  line.lost();
  vi.advanceTimersByTime(120_000);
  vi.useRealTimers();
  await ringing;
  expect(media.pauseRing).toHaveBeenCalled();
  expect(tips()).toEqual(['conferenceCancel']);
  expect(state.receive).toBe(false);
});

test('a refusal that the server has not heard holds nobody up, and is told when the line is back', async () => {
  const { initConference, onConferenceInvited, answer, state, ...page } = await start();
  initConference();
  vi.useFakeTimers();
  // A report that never settles. The popup's flow has to give up waiting for it, here within three
  // seconds, or the ring would block all later calls.
  server.GoSetStatus.mockReturnValueOnce(new Promise(() => {}));
  const ringing = onConferenceInvited(invitation());
  answer('refuse');
  await vi.advanceTimersByTimeAsync(3000);
  vi.useRealTimers();
  await ringing;
  expect(state.receive).toBe(false);
  // If the server didn't get the refusal, the user is still being called.
  const isHeard = () => server.GoSetStatus.mock.calls.length > 1;
  // The server goes on naming the invitation until a second report has come. This is how a server
  // behaves that never got the first refusal.
  server.GoGetMyList.mockImplementation(async () =>
    answered({ datas: isHeard() ? {} : invitation() }),
  );
  line.loggedOn();
  await expect.poll(() => server.GoGetMyList.mock.calls.length).toBe(2);
  expect(server.GoSetStatus).toHaveBeenLastCalledWith({ room_id: 'r', status: '5' });
  // The invitation that comes up again after the logon is answered with the old refusal, without
  // asking the user a second time.
  expect(page.ConferenceReceive).toHaveBeenCalledTimes(1);
});

test.each([
  ['without a room', invitation({ room_id: '' })],
  ['to a room that is over', invitation({ status: '999' })],
  ['that another device takes', invitation({}, { dev_type: '3' })],
])('an invitation %s shows nothing', async (_what, datas) => {
  const { onConferenceInvited, ConferenceReceive } = await start();
  await onConferenceInvited(datas);
  expect(ConferenceReceive).not.toHaveBeenCalled();
});

test('somebody to whom nobody has written yet can be called', async () => {
  const { createConferenceBySessionId, addSession } = await start();
  // The session appears in the store only through the opener, as its side effect. The control has
  // to look it up again after the opener is done.
  openOrCreateSession.mockImplementationOnce(async () => addSession('3'));
  server.GoCreate.mockResolvedValueOnce(answered({}, '10004300'));
  await createConferenceBySessionId({ sessionId: '3' });
  // The server gets the called person alone, although the callees that the control collects
  // include the caller. The error code ends the call here, so no window has to be closed.
  expect(server.GoCreate.mock.lastCall?.[0]).toMatchObject({ users: ['3'] });
});

test('members from outside are offered as such', async () => {
  const { createConferenceBySessionId, addSession } = await start();
  addSession('g', '2');
  const members = [{ uid: ME }, { uid: OTHER, is_one_company: '0', is_external_user: '1' }];
  GoSyncGroupMemberList.mockResolvedValueOnce(answered({ members, update_all: '1' }));
  await createConferenceBySessionId({ sessionId: 'g' });
  // The marks for people from outside must survive the reading of the members, since the chooser
  // gets them from there. The index is 1 because ME comes first.
  expect(nobody.mock.lastCall?.[0].users?.[1]).toMatchObject(members[1] ?? {});
});

test('who could not call can be called', async () => {
  const { createConferenceBySessionId, ...page } = await start();
  server.GoCreate.mockResolvedValueOnce(answered({}, '10004300'));
  // The other one was quicker, and his call came while this one was on its way.
  server.GoGetMyList.mockResolvedValueOnce(answered({ datas: invitation() }));
  await createConferenceBySessionId({ sessionId: OTHER });
  expect(page.ConferenceMain).not.toHaveBeenCalled();
  // The missed call is taken without being awaited by the caller, so its popup may come a moment
  // after the promise has settled.
  await expect.poll(() => page.ConferenceReceive.mock.calls.length).toBe(1);
  page.answer('answer');
  await expect.poll(() => page.state.isStart).toBe(true);
  page.push(invitation({ start_time: '9' }, { status: '2', dev_type: HERE }));
  expect(media.startPushStream).toHaveBeenCalled();
});

// The same code '10004300' can mean two things, and the user's own record decides: on this device
// the first request did get through and the meeting is his, on device '3' he is busy elsewhere.
test.each<[what: string, answer: ReturnType<typeof answered>, own: Rec, isHeld: boolean]>([
  ['broke off', answered({}, '-3'), {}, true],
  ['was lost, so that the browser asked twice', answered({}, '10004300'), {}, true],
  ['refuses him, since he talks on his phone', answered({}, '10004300'), { dev_type: '3' }, false],
])('a call whose answer %s goes on only in its own meeting', async (_what, answer, own, isHeld) => {
  const { createConferenceBySessionId, ConferenceMain, mainModalCloseEvent } = await start();
  server.GoCreate.mockResolvedValueOnce(answer);
  const mine = room([user(ME, '1', own), user(OTHER, '1', { dev_type: '0' })]);
  server.GoGetMyList.mockResolvedValueOnce(answered({ datas: mine }));
  const meeting = createConferenceBySessionId({ sessionId: OTHER });
  if (isHeld) await expect.poll(() => ConferenceMain.mock.calls.length).toBe(1);
  // Closes the window where one was opened, which reports the leaving once. In the last case
  // nothing is open, and nothing may be reported for the meeting on the phone.
  mainModalCloseEvent.emit();
  await meeting;
  expect(ConferenceMain).toHaveBeenCalledTimes(isHeld ? 1 : 0);
  expect(server.GoSetStatus).toHaveBeenCalledTimes(isHeld ? 1 : 0);
});

test('a call without an answer goes on after ten seconds, as the server knows of it', async () => {
  const { createConferenceBySessionId, ConferenceMain, mainModalCloseEvent } = await start();
  vi.useFakeTimers();
  server.GoCreate.mockReturnValueOnce(new Promise(() => {}));
  server.GoGetMyList.mockResolvedValueOnce(answered({ datas: room(called) }));
  const meeting = createConferenceBySessionId({ sessionId: OTHER });
  // One millisecond short of the limit, nothing may have been opened; the next one completes the
  // 10,000.
  await vi.advanceTimersByTimeAsync(9999);
  expect(ConferenceMain).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(ConferenceMain).toHaveBeenCalledOnce();
  mainModalCloseEvent.emit();
  vi.useRealTimers();
  await meeting;
});

test('a call that is found only after a break is hung up: its user was told that it failed', async () => {
  const { createConferenceBySessionId, ConferenceMain } = await start();
  const lost = answered({}, '-3');
  server.GoCreate.mockResolvedValueOnce(lost);
  // Both lookups fail as well, so the user is told of a failure before the third one finds the
  // room. Opening the meeting then would surprise him, while leaving it would let the others ring
  // on.
  server.GoGetMyList.mockResolvedValueOnce(lost).mockResolvedValueOnce(lost);
  server.GoGetMyList.mockResolvedValueOnce(answered({ datas: room(called) }));
  await createConferenceBySessionId({ sessionId: OTHER });
  await expect
    .poll(() => server.GoSetStatus.mock.lastCall)
    .toEqual([{ room_id: 'r', status: '6' }]);
  expect(ConferenceMain).not.toHaveBeenCalled();
});

// Whether a lost report is sent again depends on what the server says of the user once the line is
// back: the device and status in own decide, not the report alone.
test.each<[what: string, answer: InvitationAnswer, own: Rec, isRepeated: boolean]>([
  ['hang-up, while the server has him here,', 'answer', { status: '2' }, true],
  ['hang-up of who went on by phone', 'answer', { status: '2', dev_type: '3' }, false],
  ['refusal of a call that still rings', 'refuse', { status: '1', dev_type: '0' }, true],
  ['refusal of who has answered by phone', 'refuse', { status: '2', dev_type: '3' }, false],
])('a lost %s is repeated only as long as it is due', async (_what, answer, own, isRepeated) => {
  const { initConference, onConferenceInvited, mainModalCloseEvent, state, ...page } =
    await start();
  initConference();
  // The code '-3' marks the first report as lost. It is the hang-up if the call was answered,
  // otherwise the refusal.
  server.GoSetStatus.mockResolvedValueOnce(answered({}, '-3'));
  const ringing = onConferenceInvited(invitation());
  page.answer(answer);
  await ringing;
  mainModalCloseEvent.emit();
  await expect.poll(() => state.roomId).toBeNull();
  const datas = room([user(OTHER, '2'), user(ME, '2', own)]);
  server.GoGetRoomInfo.mockResolvedValueOnce(answered({ datas }));
  // Counted relative to now, because the list may have been fetched before the line came back.
  const before = server.GoGetMyList.mock.calls.length;
  line.loggedOn();
  await expect.poll(() => server.GoGetMyList.mock.calls.length).toBe(before + 1);
  // Two calls are the lost report and its repetition, one is the lost report alone.
  expect(server.GoSetStatus).toHaveBeenCalledTimes(isRepeated ? 2 : 1);
});

test.each([
  ['who does not return to a meeting after a restart tells the others, who wait', 'another', ['6']],
  ['who is in the meeting in another tab is not asked', 'meeting r', []],
])('%s', async (_what, name, reported) => {
  const { getOfflineConferenceList } = await start();
  // A tab in a meeting holds a lock named after the room. With 'meeting r' held, the control must
  // stay silent; any other name leaves the user to be asked.
  vi.stubGlobal('navigator', { locks: { query: async () => ({ held: [{ name }] }) } });
  const datas = room([user(ME, '2'), user(OTHER, '2')], { start_time: '9' });
  server.GoGetMyList.mockResolvedValueOnce(answered({ datas }));
  server.GoGetRoomInfo.mockResolvedValueOnce(answered({ datas }));
  const asked = getOfflineConferenceList();
  // The dialog is awaited only where one is due. In the other case the promise has to settle
  // without a click, so a dialog would make the test hang.
  if (reported.length > 0) (await screen.findByText('取消')).click();
  await asked;
  expect(server.GoSetStatus.mock.calls.map(([report]) => report?.status)).toEqual(reported);
});

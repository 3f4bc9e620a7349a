// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, type FakePage } from '../../../shared/page/page.fake';
import type { Participant } from '../../store/meetings';
import { emptyDisk, startStore } from '../../store/store.fake';
import type { ConferenceBase } from '../media/types';

/**
 * `vi.mock` is moved above the imports, so its factory could not reach an ordinary constant yet.
 * `vi.hoisted` moves the spy along with it.
 */
const told = vi.hoisted(() => vi.fn());
vi.mock(import('../../../shared/widgets/request-tip'), async (load) => {
  // Only `show` is replaced, and it passes on the message alone, so tests compare
  // `told.mock.calls` with plain texts.
  const { requestTip, ...others } = await load();
  return { ...others, requestTip: { ...requestTip, show: ({ errMsg }) => told(errMsg) } };
});

// The spy is shared by all tests, and some compare its whole list of calls.
beforeEach(async () => {
  told.mockClear();
  await emptyDisk();
});
afterEach(() => {
  vi.useRealTimers();
  clearPage();
  globalThis._conferenceBase = undefined;
  document.body.replaceChildren();
});

/** Elements of streams, and where they were before a tile borrowed them. */
function fakeMedia(joinConference: ConferenceBase['joinConference']) {
  // One element per stream id: later lookups return the same node, so a test can follow it from
  // parent to parent.
  const elements = new Map<unknown, HTMLElement>();
  const hidden = document.createElement('aside');
  const element = (id: unknown) => {
    const known = elements.get(id) ?? document.createElement('i');
    elements.set(id, known);
    return known;
  };
  const media = {
    joinConference: vi.fn(joinConference),
    exitConference: vi.fn(async () => {}),
    setPushOption: vi.fn(async () => {}),
    startPushScreen: vi.fn(async (): Promise<unknown> => undefined),
    closeParticipantsMic: vi.fn(async () => {}),
    // Appending a node that already has a parent moves it. Without a box it goes to `hidden`,
    // which is how a test sees that a tile has given it back.
    videoMoveTo: (id: unknown, box?: Element | null) => (box ?? hidden).append(element(id)),
  };
  // The part of it that the screens need.
  Object.assign(globalThis, { _conferenceBase: media });
  return { media, element, hidden };
}

async function start(
  meeting: object = {},
  joinConference: ConferenceBase['joinConference'] = async () => ({}),
  page: FakePage = {},
) {
  const fake = fakeMedia(joinConference);
  const store = await startStore(page);
  const { screens } = await import('.');
  const { updateState } = store.action.conference;
  // `meeting` is spread last, so a test can override the defaults, as the one with media '1' does.
  updateState({ roomId: 'r', media: '2', ...meeting });
  return { ...store, ...fake, screens, updateState };
}

/**
 * The expectations below take uid '1' for the user himself.
 */
const user = (uid: string, more: Partial<Participant> = {}): Participant => ({
  uid,
  name: `name ${uid}`,
  room_id: 'r',
  status: '2',
  mic: '1',
  camera: '0',
  ...more,
});
const people = (count: number) => Array.from({ length: count }, (_, at) => user(String(at + 1)));

/**
 * Queries the document anew at each call, so a result doesn't follow later changes.
 */
const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
const words = (selector: string) => all(selector).map(({ textContent }) => textContent);
/**
 * Polls until an element contains the text, and fails on timeout. It is a substring match: 'name
 * 1' would also find 'name 10'. Without a text the first element of the selector will do.
 */
const find = (selector: string, text = '') =>
  vi.waitUntil(() => all(selector).find(({ textContent }) => textContent.includes(text)));
const press = async (selector: string, text?: string) => (await find(selector, text)).click();
/**
 * Lets a test go on while the promise is open: the spy has no calls until the promise is
 * fulfilled.
 */
const outcome = (promise: Promise<unknown>) => {
  const done = vi.fn();
  void promise.then(done);
  return done;
};

test('a tile borrows the element of a stream for as long as it shows it', async () => {
  const camera = { camera: '1', stream_id: 'c2' };
  // 1 + 1 + 9 = 11 people, which at 9 tiles a page makes two pages, with user 2 on the first.
  const users = [...people(1), user('2', camera), ...people(11).slice(2)];
  const { screens, updateState, element, hidden } = await start({ users });
  void screens.ConferenceMain();
  const picture = element('c2');
  // Read without waiting: `ConferenceMain` has to render its tiles before it returns.
  expect(picture.parentElement?.className).toBe('camera-box');

  // The update names just the participant who changed. The page turn further down still needs the
  // other ten.
  updateState('users', [user('2', { ...camera, screen: '1', screen_stream_id: 's2' })]);
  await vi.waitUntil(() => element('s2').parentElement?.className === 'screen-box');
  // The share's box is inserted in front of the camera's, which must not make the camera lose its
  // element.
  expect(picture.parentElement?.className).toBe('camera-box');

  // The second page has no tile for user 2, so both of his streams must go back.
  await press('.pcwb-paging button:last-child');
  await vi.waitUntil(() => picture.parentElement === hidden);
  expect(element('s2').parentElement).toBe(hidden);
  await press('.pcwb-paging button:first-child');
  await vi.waitUntil(() => picture.parentElement !== hidden);

  // Turning the flag off is enough, since the tile asks for the flag and the stream id together.
  updateState('users', [user('2', { camera: '0' })]);
  await vi.waitUntil(() => picture.parentElement === hidden);
});

test('speakers follow each other in one tile, so that its full screen outlasts them', async () => {
  const { screens, updateState } = await start({ users: people(3) });
  void screens.ConferenceMain();
  const tileOf = (name: string) => find('.participant-item:not(.is-aside)', name);
  // Taken from the page, where the tile's key is its uid, '2'.
  const tile = await tileOf('name 2');
  updateState({ speakerUid: '2', speakerUidLock: true });
  await find('.participant-item.is-speaker', 'name 2');
  // `toBe` compares the nodes themselves. The lone tile takes the key '2' and keeps it for speaker
  // 3, so React reuses the element and changes its content.
  expect(await tileOf('name 2')).toBe(tile);
  updateState({ speakerUid: '3' });
  expect(await tileOf('name 3')).toBe(tile);
  // Back on the page, 3 people leave 6 free places, and key '2' belongs to user 2 again.
  updateState({ speakerUid: null });
  await find('.participant-item.is-empty');
  expect(await tileOf('name 2')).toBe(tile);
});

test('a meeting that is put aside goes on, and Esc asks before it ends', async () => {
  const { screens, esc, media } = await start({ users: people(2) });
  const ended = outcome(screens.ConferenceMain());
  const tile = await find('.participant-item');
  await press('.pcwb-title-bar button');
  await find('.panel-conference-minimized');
  // Putting the meeting aside must hide the tiles, not rebuild them.
  expect(tile.isConnected).toBe(true);

  // The first question is declined and the second accepted, so declining must leave Esc working
  // for another try.
  esc.press();
  await press('.kv-modal button', '取消');
  esc.press();
  expect(media.exitConference).not.toHaveBeenCalled();
  await press('.kv-modal button', '确定');
  await vi.waitUntil(() => ended.mock.calls.length);
  expect(media.exitConference).toHaveBeenCalledOnce();
  expect(all('.panel-conference')).toEqual([]);
  // Nothing may keep holding Esc once the window is gone.
  expect(esc.held).toEqual([]);
});

// The textarea has the focus first, so the test proves that the window takes it away.
test('the user’s own call or answer takes his keys along', async () => {
  const { screens } = await start({ users: people(2) });
  const composer = document.body.appendChild(document.createElement('textarea'));
  composer.focus();
  void screens.ConferenceMain();
  await vi.waitUntil(() => document.activeElement?.matches('.pcwb'));
});

test('a meeting leaves the keys to who is writing', async () => {
  const { screens } = await start({ users: people(2) });
  const composer = document.body.appendChild(document.createElement('textarea'));
  composer.focus();
  void screens.ConferenceMain(false);
  // Waits for the tiles first, as the focus would still be in the textarea before the window has
  // appeared.
  await find('.participant-item', 'name 2');
  expect(document.activeElement).toBe(composer);
});

test('keys put a meeting aside and bring it back', async () => {
  const { screens } = await start({ users: people(2) });
  void screens.ConferenceMain();
  const aside = await find('.pcwb-title-bar button');
  aside.focus();
  // jsdom doesn't turn Enter into a click as a browser does, so the click follows by hand.
  aside.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  aside.click();
  await vi.waitUntil(() => document.activeElement?.matches('.conference-mini-bar button'));
  await press('.conference-mini-bar button');
  // The focus must return to the very button that was pressed, which also requires that it is
  // still the same element.
  await vi.waitUntil(() => document.activeElement === aside);
});

test('a question about a meeting goes with it', async () => {
  const { screens, bus, esc } = await start({ users: people(2) });
  const ended = outcome(screens.ConferenceMain());
  await press('.toolbar-item', '挂断');
  await find('.kv-modal', '确定退出会议吗？');
  bus.emit('conferenceCloseIm');
  // Both have to happen: the meeting ends, and its open question disappears without an answer.
  await vi.waitUntil(() => ended.mock.calls.length && !all('.kv-modal').length);
  expect(esc.held).toEqual([]);
});

test.each(['conferenceCloseIm', 'logout'] as const)(
  '%s ends the meeting, also when leaving fails',
  async (name) => {
    const { screens, bus, media } = await start({ users: people(2) });
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // Leaving is rejected, yet the promise of the window must still be fulfilled and the panel
    // removed.
    media.exitConference.mockRejectedValue(new Error('no line'));
    const ended = outcome(screens.ConferenceMain());
    bus.emit(name);
    await vi.waitUntil(() => ended.mock.calls.length);
    expect(all('.panel-conference')).toEqual([]);
    vi.restoreAllMocks();
  },
);

test('who can’t join is told why, and the window closes after 3 seconds', async () => {
  const failure = { errCode: '-101', errMsg: '未能成功进入会议。' };
  // The rejection is created when the meeting is joined. Created earlier, it could count as
  // unhandled before somebody listens.
  const { screens } = await start({ users: people(2) }, () => Promise.reject(failure));
  // Set after `start` has finished, and limited to timeouts, so the setup runs on real timers.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const ended = outcome(screens.ConferenceMain());
  // The async variant also lets promises proceed, so the failed join is handled on the way. At
  // 2999 ms the message is out but the window is open; 1 ms more makes the 3 seconds.
  await vi.advanceTimersByTimeAsync(2999);
  expect(told.mock.calls).toEqual([[failure.errMsg]]);
  expect(ended).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(ended).toHaveBeenCalled();
});

test('who leaves while he joins isn’t told that it failed', async () => {
  // A placeholder for the type checker: the promise runs its callback at once, so `fail` is the
  // real `reject` by the next statement.
  let fail = (_: unknown) => {};
  const joining = new Promise<never>((_, reject) => {
    fail = reject;
  });
  const { screens, bus } = await start({ users: people(2) }, () => joining);
  const ended = outcome(screens.ConferenceMain());
  // The order matters: the user leaves first, and the join fails afterwards.
  bus.emit('conferenceCloseIm');
  fail({ errMsg: '会议端初始化失败' });
  // Waiting for the end gives a wrong message the time to show up before the spy is checked.
  await vi.waitUntil(() => ended.mock.calls.length);
  expect(told).not.toHaveBeenCalled();
});

test('the buttons follow what the user is and sends', async () => {
  const { screens, updateState, media } = await start({
    users: people(2),
    media: '1',
    creatorInfo: { uid: '2' },
  });
  void screens.ConferenceMain();
  const enabled = () => words('.toolbar-item:enabled');
  // Somebody else is the creator and nothing is being sent yet, so the buttons for the user's own
  // devices stay disabled.
  expect(enabled()).toEqual(['邀请成员', '参会者', '挂断']);
  updateState({ publishing: true, pushAudio: true, muted: true });
  await vi.waitUntil(() => enabled().length > 3);
  expect(enabled()).toEqual(['邀请成员', '参会者', '静音', '开启共享', '打开声音', '挂断']);
  await press('.toolbar-item', '静音');
  expect(media.setPushOption).toHaveBeenCalledWith('audio', false);

  // Now the user is the creator, which enables muting everybody, and the other medium brings the
  // camera button.
  updateState({ creatorInfo: { uid: '1' }, media: '2' });
  updateState({ durationSeconds: 1 });
  await press('.toolbar-item:enabled', '全员静音');
  await press('.kv-modal button', '确定');
  await vi.waitUntil(() => media.closeParticipantsMic.mock.calls.length);
  expect(enabled()).toContain('开启视频');
});

test('a full meeting takes nobody else', async () => {
  // The limit comes as a string. With 2 people and 2 places the meeting is already full: equality
  // is enough.
  const company = { conference_conf: { max_user: '2' } };
  const { screens } = await start({ users: people(2) }, undefined, { company });
  void screens.ConferenceMain();
  await press('.toolbar-item', '邀请成员');
  expect(told.mock.calls).toEqual([['当前会议已满 2 人，无法添加新成员']]);
});

// A refused permission stays silent, whether it is recognisable by the error's name or, with an
// empty name, just by its message. Other failures show their own text, and one without any falls
// back to a general sentence.
test.each([
  [
    {
      errMsg: 'cancelled',
      err: Object.assign(new Error('NotAllowedError: Permission denied'), { name: '' }),
    },
    '',
  ],
  [{ err: new DOMException('Permission denied by user', 'NotAllowedError') }, ''],
  [{ errMsg: '李四正在共享屏幕' }, '李四正在共享屏幕'],
  [undefined, '投屏操作失败。'],
])('a share that fails with %j', async (failure, told) => {
  // In here `told` is the expected text from the table, not the spy of the same name.
  const { screens, media } = await start({ users: people(2), publishing: true });
  void screens.ConferenceMain();
  media.startPushScreen.mockRejectedValue(failure);
  await press('.toolbar-item', '开启共享');
  if (told) await find('.kv-modal', told);
  else await new Promise((resolve) => setTimeout(resolve));
  // The silent cases have nothing to wait for, so they let one timeout pass first; a box that
  // wrongly opened would be counted here.
  expect(all('.kv-modal')).toHaveLength(told ? 1 : 0);
});

test('a call names who calls and who else comes, and is answered once', async () => {
  const inviter_info = { uid: '3', name: '王小明' };
  // The caller is read from `inviter_info` in the user's own entry: user 3 is named although user
  // 2 is the creator. User 2 has no name, which tests the '[Err]' fallback, and without the user
  // himself 3 people become 2 members.
  const users = [user('1', { inviter_info }), user('2', { name: undefined }), user('3')];
  const { screens, updateState } = await start({ users, groupId: '9', creatorInfo: user('2') });
  const answered = outcome(screens.ConferenceReceive());
  expect(words('.conference-receive b')).toEqual(['王小明']);
  expect(all('.receive-members button').map(({ title }) => title)).toEqual(['[Err]', 'name 3']);
  expect(words('.receive-members h4')).toEqual(['会议成员 (2)']);

  // Looked up once and pressed twice without a pause, as an impatient user would.
  const button = await find('.conference-receive button', '接听');
  button.click();
  button.click();
  await vi.waitUntil(() => answered.mock.calls.length);
  expect(answered.mock.calls).toEqual([['answer']]);

  // A call outside a group has the same users but must not list them.
  updateState({ groupId: '0' });
  void screens.ConferenceReceive();
  expect(all('.receive-members')).toEqual([]);
});

test('a call ends with the login, and with the news that it was answered elsewhere', async () => {
  const { screens, bus } = await start({ users: people(2) });
  // Each round waits for its result before the next popup opens, so the second event meets a fresh
  // call.
  for (const name of ['logout', 'conferenceInviterCloseIm'] as const) {
    const answer = screens.ConferenceReceive();
    bus.emit(name);
    expect(await answer).toBe('close');
  }
  expect(all('.conference-receive')).toEqual([]);
});

test('a meeting of a group begins with the user and somebody else', async () => {
  const { screens } = await start();
  await import('component-kit/tool-tree-varnet');
  // `more` comes after the defaults, so a test can empty `corp_list`.
  const member = (uid: string, more = {}) => ({ ...user(uid), corp_list: [{ cid: '7' }], ...more });
  const users = [member('1', { checked: true }), member('2'), member('3', { corp_list: [] })];
  const answered = outcome(screens.ChooseConferenceUsers({ isCreate: true, users }));
  // Three are passed but two are counted: member 3 has an empty `corp_list` and is left out.
  await find('.tree-children-info', '群成员 (2)');
  const confirm = await find('.tree-bottom button', '确定');
  // Pressing the user's own row chooses nobody else, so the button must stay disabled until member
  // 2 is added.
  await press('.tree-children-info', 'name 1');
  expect(confirm.matches(':disabled')).toBe(true);
  await press('.tree-children-info', 'name 2');
  await vi.waitUntil(() => !confirm.matches(':disabled'));
  confirm.click();
  await vi.waitUntil(() => answered.mock.calls.length);
  // A chosen member starts afresh: `user` gave him status '2', mic '1' and room 'r', and the
  // result has '1', '0' and no room. `toMatchObject` tolerates further fields.
  expect(answered.mock.calls[0]?.[0]).toMatchObject([
    { uid: '1' },
    { uid: '2', name: 'name 2', status: '1', type: '2', mic: '0', room_id: '' },
  ]);
});

test('a choice that nobody made is none', async () => {
  const { screens, bus, esc } = await start();
  await import('component-kit/tool-tree-varnet');
  // Wrapped in functions, so that each way of ending runs in its own round, once the tree is on
  // the screen.
  const ends = [() => esc.press(), () => bus.emit('select-users-evt'), () => bus.emit('logout')];
  for (const end of ends) {
    // Somebody is ticked from the start, yet without a confirmation the result must be null and
    // not that preselection.
    const answer = screens.ChooseConferenceUsers({ users: [{ ...user('1'), checked: true }] });
    await find('.tree-main');
    end();
    expect(await answer).toBeNull();
  }
  expect(esc.held).toEqual([]);
});

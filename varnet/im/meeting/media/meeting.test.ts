// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import type { Rec } from '../../../shared/values/read';
import { answered, emptyDisk, startStore } from '../../store/store.fake';
import { conferenceBase } from './door';

/**
 * vi.mock is moved above the imports when the test file runs, so the spy its factory refers to has
 * to be hoisted as well.
 */
const told = vi.hoisted(() => vi.fn());
vi.mock(import('../../../shared/widgets/request-tip'), async (load) => {
  const { requestTip, ...others } = await load();
  return { ...others, requestTip: { ...requestTip, show: ({ errMsg }) => told(errMsg) } };
});

/**
 * A fake track. Like a real one, stop() changes readyState without firing 'ended'; a test that
 * plays an unplugged device or the system's own button dispatches that event itself.
 */
class Track extends EventTarget {
  readyState = 'live';
  constructor(readonly kind: string) {
    super();
  }
  stop(): void {
    this.readyState = 'ended';
  }
}

/**
 * Holds the tracks of each capture in order, audio before video: after a camera and then a screen
 * capture, 0 and 1 are the camera's and 2 and 3 the screen's.
 */
const captured: Track[] = [];

/**
 * Gives a fresh pair of tracks on each call, whatever was asked for, so a captured screen has an
 * audio track here too.
 */
function capture() {
  const tracks = ['audio', 'video'].map((kind) => new Track(kind));
  captured.push(...tracks);
  const ofKind = (kind: string) => () => tracks.filter((track) => track.kind === kind);
  return {
    getTracks: () => tracks,
    getAudioTracks: ofKind('audio'),
    getVideoTracks: ofKind('video'),
  };
}

const createMediaStream = vi.fn(async (): Promise<unknown> => capture());

class Publication {
  readonly #listeners = new Set<(event: unknown) => void>();
  readonly stop = vi.fn();
  readonly mute = vi.fn(async () => {});
  constructor(readonly id: string) {}
  addEventListener(_name: string, listener: () => void): void {
    this.#listeners.add(listener);
  }
  removeEventListener(_name: string, listener: () => void): void {
    this.#listeners.delete(listener);
  }
  /**
   * Calls the listeners with the shape onError in publishing() reads, the text under
   * error.message. A listener may remove itself meanwhile, which a Set allows during iteration.
   */
  fail(message: string): void {
    for (const listener of this.#listeners) listener({ error: { message } });
  }
}

const publications: Publication[] = [];
const room = { self: { id: 'p1', userId: '1' }, participants: [], remoteStreams: [] };
const client = {
  info: room,
  addEventListener: vi.fn(),
  removeEventListener: vi.fn(),
  join: vi.fn(async (): Promise<unknown> => room),
  leave: vi.fn(async () => {}),
  send: vi.fn(async (_text: string) => {}),
  publish: vi.fn(async (): Promise<unknown> => {
    // The id is the length before the push, so the first publication is 's0' and the next 's1';
    // the expected stream_id values depend on this.
    const made = new Publication(`s${publications.length}`);
    publications.push(made);
    return made;
  }),
};

/** A class of the library, whose objects don't matter unless one is given. */
const made = (object: object = {}) =>
  function build() {
    // build is a plain function because an arrow function can't be called with new. A constructor
    // that returns an object yields that object, so each new ConferenceClient is the one shared
    // client.
    return object;
  };

const owt = {
  Base: {
    AudioTrackConstraints: made(),
    VideoTrackConstraints: made(),
    StreamConstraints: made(),
    StreamSourceInfo: made(),
    LocalStream: made(),
    MediaStreamFactory: { createMediaStream },
  },
  Conference: { SioSignaling: made(), ConferenceClient: made(client) },
};

const server = {
  GoGetToken: vi.fn(async () => answered({ datas: { token: 't' } })),
  GoSetStatus: vi.fn(async (_report?: Rec) => answered()),
};

/** Somebody whose window has just opened for a video meeting. */
async function start() {
  const line = { on: () => 'key', off: () => true };
  const io = { conference: server, ToDisconnect: line, ToReconnect: line };
  const page = await startStore({ login: { uid: '1' }, io });
  await import('.');
  const { updateState } = page.action.conference;
  // The roomId comes back as room_id in the expected reports, and stopPushStream reports only
  // while it is set.
  updateState({ isStart: true, roomId: 'r', media: '2' });
  return { state: page.state.conference, updateState, media: conferenceBase() };
}

/**
 * Once this resolves, the camera is already published as publications[0], and the tests go on from
 * there.
 */
const join = () => conferenceBase().joinConference({ onConnectError: () => {} });
const lastReport = () => server.GoSetStatus.mock.lastCall?.[0];
const isCapturing = () => captured.some(({ readyState }) => readyState === 'live');

beforeEach(async () => {
  await emptyDisk();
  // jsdom doesn't implement pause() on media elements, so it is replaced for the ring.
  vi.spyOn(HTMLMediaElement.prototype, 'pause').mockReturnValue();
  vi.stubGlobal('System', { import: async () => owt });
  // jsdom has no mediaDevices. Without getDisplayMedia, startPushScreen would reject as an
  // unsupported browser before it reached what the tests look at.
  Object.assign(navigator, { mediaDevices: { getDisplayMedia() {} } });
});
// The meeting is left first, while the mocks and globals it may still use are in place.
// clearAllMocks forgets the calls but keeps the base implementations, and emptying publications
// makes the ids start at 's0' again.
afterEach(async () => {
  await conferenceBase().exitConference();
  vi.clearAllMocks();
  vi.unstubAllGlobals();
  clearPage();
  globalThis._conferenceBase = undefined;
  publications.length = 0;
  captured.length = 0;
});

test('news of the meeting that come before the room is joined publish nothing, and afterwards once', async () => {
  const { media, state } = await start();
  let letIn = (_room: unknown): void => {};
  client.join.mockReturnValueOnce(new Promise((resolve) => (letIn = resolve)));
  const joining = join();
  // Waits until the join is really under way, so that the push on the next line comes in the
  // middle of it.
  await expect.poll(() => client.join.mock.calls.length).toBe(1);
  const pushed = media.startPushStream();
  letIn(room);
  await joining;
  // The push waited for the join, then found its publication there or starting, and so publishNow
  // answers '-2' and doesn't publish again.
  expect(await pushed).toMatchObject({ errCode: '-2' });
  expect(client.publish).toHaveBeenCalledTimes(1);
  expect(state).toMatchObject({ publishing: true, pushAudio: true, pushVideo: true });
  expect(lastReport()).toEqual({ room_id: 'r', stream_id: 's0', mic: '1', camera: '1' });
});

test('what breaks off goes on as the user had it, and nobody hears who is muted', async () => {
  const { media, state } = await start();
  await join();
  await media.setPushOption('audio', false);
  // This message is OWNER_LEFT, which onError ignores, so the publication stays.
  publications[0]?.fail('Participant leave');
  expect(state.publishing).toBe(true);
  // A real failure: onError keeps { pushAudio: false, pushVideo: true } and stops the stream.
  // Nobody awaits that, hence the poll for the report.
  publications[0]?.fail('ICE failed');
  await expect.poll(lastReport).toEqual({ room_id: 'r', mic: '0', camera: '0' });
  await media.startPushStream();
  // The kept choice is applied to 's1': only audio is muted, and the report then says mic '0' and
  // camera '1'.
  expect(publications[1]?.mute.mock.calls).toEqual([['audio']]);
  expect(lastReport()).toEqual({ room_id: 'r', stream_id: 's1', mic: '0', camera: '1' });
});

test('who switches a camera on that is still missing is told so, and the talk goes on', async () => {
  const { media } = await start();
  await join();
  const camera = captured.find(({ kind }) => kind === 'video');
  // Taking the camera away needs both steps: stop() sets the readyState that isLost reads, and the
  // event calls the listener that watch put on the track.
  camera?.stop();
  camera?.dispatchEvent(new Event('ended'));
  await expect.poll(lastReport).toEqual({ room_id: 'r', camera: '0' });
  createMediaStream.mockRejectedValueOnce(new DOMException('No camera', 'NotFoundError'));
  await expect(media.setPushOption('video', true)).rejects.toThrow('No camera');
  expect(told).toHaveBeenCalledWith(expect.stringContaining('摄像头不可用'));
  expect(lastReport()).toEqual({ room_id: 'r', camera: '0' });
  // One publication, stopped zero times: the failed capture comes before any new publishing, so
  // the microphone goes on in the old one.
  expect(publications.map(({ stop }) => stop.mock.calls.length)).toEqual([0]);
});

/** Somebody else shows his screen, and so is the speaker. */
const otherShares = {
  newUsers: [{ uid: '2', name: '李四', screen: '1' }],
  speakerUid: '2',
  speakerUidLock: true,
};
const refusal = { errCode: '-1', errMsg: '李四正在共享屏幕，待对方结束共享后才可开启。' };

test('nobody chooses a screen while another one is shown', async () => {
  const { media, updateState } = await start();
  await join();
  updateState(otherShares);
  await expect(media.startPushScreen()).rejects.toEqual(refusal);
  // The one call is the camera's from the join. _screenVerify refuses before openScreenStream, so
  // no picker opens.
  expect(createMediaStream).toHaveBeenCalledTimes(1);
});

test('a screen is let go when somebody else was quicker', async () => {
  const { media, updateState, state } = await start();
  await join();
  // The other share begins while the picker is open, after the first _screenVerify has passed, so
  // only the second one can refuse.
  createMediaStream.mockImplementationOnce(async () => {
    updateState(otherShares);
    return capture();
  });
  await expect(media.startPushScreen()).rejects.toEqual(refusal);
  // The camera's two tracks live on; the screen's two were ended by stopPushScreen in the failure
  // path of share.
  expect(captured.map(({ readyState }) => readyState)).toEqual(['live', 'live', 'ended', 'ended']);
  expect(state.pushScreen).toBe(false);
});

test('two presses share one screen, until the system’s own button ends it', async () => {
  const { media, state } = await start();
  await join();
  await Promise.all([media.startPushScreen(), media.startPushScreen()]);
  // One call for the camera and one for the screen: the second press got the promise of the first.
  expect(createMediaStream).toHaveBeenCalledTimes(2);
  expect(client.send.mock.calls.map(([text]) => JSON.parse(text).cmd)).toEqual(['screencast']);
  expect(state.pushScreen).toBe(true);
  // The last captured track is the screen's video track, the kind openScreenStream listens to. The
  // state changes before stopPushScreen first waits, so it can be checked at once.
  captured.at(-1)?.dispatchEvent(new Event('ended'));
  expect(state.pushScreen).toBe(false);
  expect(publications.map(({ stop }) => stop.mock.calls.length)).toEqual([0, 1]);
});

test.each([
  ['the devices are asked for', createMediaStream],
  ['the server lets him in', client.join],
  ['his picture is announced', client.publish],
])('no camera stays on for who leaves while %s', async (_when, step) => {
  const { media } = await start();
  let goOn = (): void => {};
  const waiting = new Promise<void>((resolve) => (goOn = resolve));
  // Taken before the delayed version is queued, so that after the wait the step still gives its
  // usual answer.
  const answer = step.getMockImplementation();
  step.mockImplementationOnce(async () => {
    await waiting;
    return answer?.();
  });
  const joining = join();
  await expect.poll(() => step.mock.calls.length).toBe(1);
  // The user leaves while the step hangs, and its answer comes only afterwards. Whatever it brings
  // must then be given back.
  await media.exitConference();
  goOn();
  await expect(joining).rejects.toMatchObject({ errMsg: expect.any(String) });
  expect(isCapturing()).toBe(false);
  // This also holds for an empty list, where leaving came before anything was published.
  expect(publications.every(({ stop }) => stop.mock.calls.length > 0)).toBe(true);
  expect(client.leave).toHaveBeenCalled();
});

test('whether the page may ring is asked until the user has said so, and never after the call', async () => {
  const { media } = await start();
  const refusal = new DOMException('No gesture', 'NotAllowedError');
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockRejectedValue(refusal);
  const isAsked = () => document.body.textContent.includes('呼叫铃声');
  // pauseRing removes the question without counting it as answered, so the second call asks again.
  for (const _call of [1, 2]) {
    await media.playRing();
    await expect.poll(isAsked).toBe(true);
    await media.pauseRing();
    await expect.poll(isAsked).toBe(false);
  }
  await media.playRing();
  await expect.poll(isAsked).toBe(true);
  // Either button will do: both run close(), which sets wasAnswered, and the next refused ring no
  // longer asks.
  document.querySelector<HTMLElement>('.kv-modal button')?.click();
  await media.playRing();
  await expect.poll(isAsked).toBe(false);
});

test.each([
  ['until the server has answered', false, 2],
  ['never after hanging up', true, 1],
])('a lost report of how the user takes part is repeated %s', async (_when, hangsUp, times) => {
  const { media } = await start();
  await join();
  // Switched on only after the join, which runs in real time, but before the report whose pause is
  // to be skipped.
  vi.useFakeTimers();
  server.GoSetStatus.mockResolvedValueOnce(answered({}, '-3'));
  await media.setPushOption('audio', false);
  if (hangsUp) void media.exitConference();
  // 20 seconds cover the pause of 2 before a repeat and leave room for further ones. The report
  // goes out at 0 and again at 2 seconds, is answered and stops, which makes 2; after hanging up
  // the repeat is dropped, which makes 1.
  await vi.advanceTimersByTimeAsync(20_000);
  vi.useRealTimers();
  const reports = server.GoSetStatus.mock.calls.map(([report]) => JSON.stringify(report));
  const muted = JSON.stringify({ room_id: 'r', mic: '0' });
  expect(reports.filter((report) => report === muted)).toHaveLength(times);
});

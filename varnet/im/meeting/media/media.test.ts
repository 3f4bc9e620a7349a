// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ConferenceClient, RemoteStream } from '../../../../owt/types';
import { clearPage } from '../../../shared/page/page.fake';
import type { Rec } from '../../../shared/values/read';
import { emptyDisk, startStore } from '../../store/store.fake';
import type { VideoControl } from './elements';

const ME = '1';
const CREATOR = '2';

beforeEach(emptyDisk);
afterEach(() => {
  vi.clearAllMocks();
  clearPage();
});

/** A room in which the user and the creator of the meeting are, and somebody unknown. */
async function start() {
  const page = await startStore({ login: { uid: ME } });
  // Imported only after startStore has run. A static import would be evaluated before it, and
  // commands brings the store along.
  const { MediaSession } = await import('./session');
  const { people } = await import('./people');
  const { commands } = await import('./commands');
  const { subscribing } = await import('./subscribing');
  const session = new MediaSession();
  // Gives user '2' the participant id 'p2'. Messages and streams carry participant ids while the
  // store holds user ids, so a mix-up of the two shows in the tests.
  const members = [ME, CREATOR, '3'].map((userId) => ({ id: `p${userId}`, userId }));
  const remoteStreams: RemoteStream[] = [];
  const send = vi.fn(async (_text: string, _to?: string) => {});
  const subscribe = vi.fn(async (_stream: RemoteStream, _options: object) => ({
    stop: vi.fn(),
    addEventListener: vi.fn(),
    removeEventListener: vi.fn(),
  }));
  // Holds the same remoteStreams array that publish fills, so streams added later are seen here as
  // well.
  const info = { self: { id: `p${ME}`, userId: ME }, participants: members, remoteStreams };
  // The parts of the conference client that these functions use.
  session._client = { info, send, subscribe } as unknown as ConferenceClient;
  const { updateState } = page.action.conference;
  updateState({
    roomId: 'r',
    speakerUid: ME,
    creatorInfo: { uid: CREATOR },
    newUsers: members.map(({ userId }) => ({ uid: userId, status: '2', room_id: 'r' })),
  });
  const who = people(session);
  // Resolves at once, so a permitted mute ends in errcode 0.
  const mute = vi.fn(async () => {});
  const elements = { getVideo: vi.fn(), remove: vi.fn() };
  const messages = commands(session, who, mute);
  // Goes through JSON as between real clients, so even the bare number 5 arrives as text that can
  // be parsed.
  const receive = (from: string, message: unknown) =>
    messages._onMessageReceived({ origin: from, message: JSON.stringify(message) });

  // Puts a stream into the room without subscribing to it. Its id is built from origin and source,
  // such as 'p3 {"audio":"mic"}', so two streams need to differ in one of them. fire calls the
  // listener last added under a name and does nothing if there is none.
  const publish = (origin: string, source: object) => {
    const listeners: Record<string, (event: unknown) => void> = {};
    const stream = {
      id: `${origin} ${JSON.stringify(source)}`,
      origin,
      source,
      addEventListener: (name: string, listener: (event: unknown) => void) => {
        listeners[name] = listener;
      },
    } as unknown as RemoteStream;
    remoteStreams.push(stream);
    return { stream, fire: (name: string, event: Rec = {}) => listeners[name]?.(event) };
  };
  const received = subscribing(session, () => elements as unknown as VideoControl, who);
  // Reads back what was sent, with the addressee added as to.
  const answers = () => send.mock.calls.map(([text, to]) => ({ ...JSON.parse(text), to }));
  return {
    ...received,
    session,
    receive,
    publish,
    subscribe,
    mute,
    answers,
    updateState,
    state: page.state.conference,
  };
}

// The last two columns are the errcode of the answer and the number of times the microphone is
// muted. 'p3' is user '3' and not the creator '2', so it is refused before muting; 'unknown' has
// no uid, which mayMute lets through.
test.each([
  ['the creator mutes', `p${CREATOR}`, { cmd: 'mute_audio' }, 0, 1],
  ['nobody else mutes', 'p3', { cmd: 'mute_audio' }, 1, 0],
  ['an old client that nobody knows mutes', 'unknown', { cmd: 'mute_audio' }, 0, 1],
  ['what no client of today knows is answered', 'p3', { cmd: 'dance' }, 1001, 0],
])('%s', async (_what, from, command, errcode, muted) => {
  const { receive, mute, answers } = await start();
  receive(from, { ...command, trace: '7' });
  // The reply to a mute follows an await, so it has to be polled for. Once it is there, the count
  // of mute calls below is final.
  await expect.poll(answers).toMatchObject([{ cmd: command.cmd, trace: '7', errcode, to: from }]);
  expect(mute).toHaveBeenCalledTimes(muted);
});

test('what is no command is dropped, and so is one’s own; an old client is marked', async () => {
  const { receive, answers, state } = await start();
  // 5 is valid JSON but no plain object, so it gets no answer, not even 1001.
  receive('p3', 5);
  receive(`p${ME}`, { cmd: 'mute_audio' });
  receive('p3', { cmd: 'mute_audio', errcode: 1001 });
  // The users stand in the order '1', '2', '3', so only the sender of the failed answer is marked.
  expect(state.users.map(({ isLowVersion }) => isLowVersion)).toEqual([undefined, undefined, true]);
  expect(answers()).toEqual([]);
});

test('sound comes from the mix alone, cameras only where people see each other', async () => {
  const { subscribeStream, publish, subscribe, session } = await start();
  // Gives the options of the subscription, or undefined if there was none. Without mockClear,
  // lastCall would still hold the call of an earlier stream and hide that nothing was subscribed.
  const wanted = async (origin: string, source: object) => {
    subscribe.mockClear();
    await subscribeStream(publish(origin, source).stream);
    return subscribe.mock.lastCall?.[1];
  };
  const opus = { codecs: [{ name: 'opus' }] };
  const camera = { audio: 'mic', video: 'camera' };
  expect(await wanted('', { audio: 'mixed', video: 'mixed' })).toEqual({
    audio: opus,
    video: false,
  });
  // The meeting isn't one with video yet, so a camera isn't subscribed at all, while a shared
  // screen on the next line is.
  expect(await wanted('p3', camera)).toBeUndefined();
  expect(await wanted('p3', { video: 'screen-cast' })).toEqual({ audio: false, video: true });
  session._isVideoConference = true;
  // The microphone of 'p3' stays off although the stream has one: the mix already brings that
  // voice.
  expect(await wanted('p3', camera)).toEqual({ audio: false, video: true });
  expect(await wanted(`p${ME}`, camera)).toBeUndefined();
});

test('the picture follows who talks, but neither away from a chosen one nor from everybody', async () => {
  const { subscribeStream, publish, updateState, state } = await start();
  const mix = publish('', { audio: 'mixed', video: 'mixed' });
  await subscribeStream(mix.stream);
  const voices = [publish('p3', { audio: 'mic' }), publish(`p${CREATOR}`, { audio: 'mic' })];
  // The mix names only the id of the stream that is heard. It leads to a user through
  // remoteStreams, where publish has put both voices, and from origin 'p3' to uid '3'.
  const speaks = (voice: number) =>
    mix.fire('activeaudioinputchange', { activeAudioInputStreamId: voices[voice]?.stream.id });
  // Null stands for the view of everybody, which a voice must not replace.
  updateState({ speakerUid: null });
  speaks(0);
  expect(state.speakerUid).toBeNull();
  updateState({ speakerUid: ME, speakerUidLock: true });
  speaks(0);
  expect(state.speakerUid).toBe(ME);
  updateState({ speakerUidLock: false });
  speaks(0);
  // The second voice comes right after the first and doesn't take over, so '3' is still the
  // speaker.
  speaks(1);
  expect(state.speakerUid).toBe('3');
});

test('who shows a screen is the speaker, then the next who does, then the user', async () => {
  const { subscribeStream, publish, state } = await start();
  const first = publish('p3', { video: 'screen-cast' });
  const second = publish(`p${CREATOR}`, { video: 'screen-cast' });
  await subscribeStream(first.stream);
  await subscribeStream(second.stream);
  // A stream that is already subscribed is refused, and the refusal leaves the speaker as it was.
  await expect(subscribeStream(first.stream)).rejects.toMatchObject({ errCode: '-1' });
  // The second screen came later and doesn't push the first one out.
  expect(state).toMatchObject({ speakerUid: '3', speakerUidLock: true });
  first.fire('ended');
  expect(state).toMatchObject({ speakerUid: CREATOR, speakerUidLock: true });
  // The room has dropped both by now.
  first.stream.source.video = undefined;
  // publish never takes a stream out of remoteStreams. With its video source still set, the first
  // one would look like a screen that could be shown next.
  second.fire('ended');
  expect(state).toMatchObject({ speakerUid: ME, speakerUidLock: false });
});

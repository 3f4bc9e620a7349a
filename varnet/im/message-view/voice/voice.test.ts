// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

/** Plays in no time what it is told to. */
class FakeAudio extends EventTarget {
  /**
   * The player makes its element out of sight, so the tests get hold of the newest one here.
   */
  static last: FakeAudio;
  currentTime = 0;
  duration = 10;
  paused = true;
  src = '';
  removeAttribute = () => {};
  load = () => {};
  constructor() {
    super();
    FakeAudio.last = this;
  }
  /**
   * Listeners run during the dispatch, so what a test has told a player is in `told` as soon as
   * the call returns.
   */
  tell = (name: string) => void this.dispatchEvent(new Event(name));
  play = async () => {
    if (this.src === 'broken') throw new Error('no sound');
    this.paused = false;
    this.tell('play');
  };
  pause = () => {
    // As with a real element, pausing what is already paused reports nothing.
    if (this.paused) return;
    this.paused = true;
    this.tell('pause');
  };
}

/**
 * Stands outside the class because `amr.ts` constructs the decoder itself; each test sets the
 * answer here.
 */
const decodeAMRAsync = vi.fn<() => Promise<Float32Array | null>>();

class FakeDecoder {
  decodeAMRAsync = decodeAMRAsync;
}

beforeEach(() => {
  // `start` then imports new modules, with no voices listed and no decoder kept from the test
  // before.
  vi.resetModules();
  vi.stubGlobal('Audio', FakeAudio);
  vi.stubGlobal('fetch', async () => new Response('#!AMR'));
  URL.createObjectURL = () => 'blob:1';
  URL.revokeObjectURL = () => {};
  // The import must yield the class itself, since `load` refuses whatever is not a function.
  Object.assign(window, { System: { import: async () => FakeDecoder } });
});
afterEach(() => {
  vi.unstubAllGlobals();
  Reflect.deleteProperty(window, 'System');
});

async function start() {
  const { AudioPlayer, voicePlayers } = await import('.');
  const told: string[] = [];
  const add = (key: string, options: { src?: string; ext?: string } = {}) => {
    const player = new AudioPlayer({
      src: key,
      ...options,
      playHandler: () => told.push(`${key} plays`),
      pauseHandler: () => told.push(`${key} pauses`),
      endHandler: () => told.push(`${key} ends`),
      errorHandler: (reason) => told.push(`${key}: ${reason}`),
    });
    voicePlayers.add(key, player);
    // Keeps the order of `useVoice`: the voice before is ended first, then this one plays.
    const play = () => {
      voicePlayers.play(key);
      player.play();
    };
    // Right only for voices that need no decoding. For "amr" the element doesn't exist yet, and
    // this is an older one or undefined.
    return { player, play, audio: FakeAudio.last };
  };
  return { add, told, voicePlayers };
}

test('a voice that starts ends the one before it, and never itself', async () => {
  const { add, told, voicePlayers } = await start();
  const first = add('1_7');
  const second = add('2_8');
  first.play();
  first.audio.currentTime = 4;
  // The key is already the current one, so `voicePlayers` ends nothing and the place stays.
  first.play();
  expect(told).not.toContain('1_7 pauses');
  second.play();
  // No "1_7 ends" among them: ending a voice of the browser's own kind pauses it and sets it back
  // to 0, which gives only a pause.
  expect(told.slice(-2)).toEqual(['1_7 pauses', '2_8 plays']);
  expect(first.audio.currentTime).toBe(0);
  expect(voicePlayers.isPlaying()).toBe(true);
  voicePlayers.endByMid('8');
  expect(voicePlayers.isPlaying()).toBe(false);
});

test('a phone’s recording waits until it is decoded, unless another voice has started', async () => {
  // 8000 samples make one second at the rate that `wave` writes.
  decodeAMRAsync.mockResolvedValue(new Float32Array(8000));
  const { add, told } = await start();
  add('1_7', { ext: 'amr' }).play();
  await vi.waitFor(() => expect(told).toEqual(['1_7 plays']));
  add('2_8', { ext: 'amr' }).play();
  // Ends "2_8" while it is still being decoded. It isn't playing yet, so only its `isAmr` lets
  // `voicePlayers` reach it.
  add('3_9').play();
  // The newest element was that of "3_9", with its key as `src`. Seeing "blob:1" proves that "2_8"
  // has been decoded, so its silence means something.
  await vi.waitFor(() => expect(FakeAudio.last.src).toBe('blob:1'));
  expect(told).not.toContain('2_8 plays');
});

// In the first row the decoder loads but gives no samples. In the second the import yields
// undefined, so decoding is never reached.
test.each([
  ['AMR音频解码失败', async () => null, undefined],
  ['AMR解码异常', async () => null, async () => undefined],
])('says "%s" when that is so', async (reason, decode, load) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  decodeAMRAsync.mockImplementation(decode);
  if (load) Object.assign(window, { System: { import: load } });
  const { add, told } = await start();
  add('1_7', { ext: 'amr' }).play();
  await vi.waitFor(() => expect(told).toEqual([`1_7: ${reason}`]));
});

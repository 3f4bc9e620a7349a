/*
 * Gives a voice bubble its state and its commands, with at most one `AudioPlayer` behind them.
 * `start` makes the player when it is first needed and enters it in `voicePlayers`; later starts
 * use it again. An error closes the player and may lead to one more try with a new address.
 * Dragging pauses the voice and moves only `place`, and `release` starts it from there.
 */
import { throttle } from 'lodash-es';
import { useEffect, useRef, useState } from 'react';
import { getText } from '../../../shared/lang';
import { toast } from '../../../shared/widgets/toast';
import type { useMediaAddress } from '../bubbles/files/use-media-address';
import { AudioPlayer } from './audio-player';
import { voicePlayers } from './players';

const ERROR_SECONDS = 4;
/**
 * Further failures within this time after a complaint show no second toast.
 */
const ERRORS_MS = 200;

/** Each bubble has a player of its own, also where two show the same voice. */
let bubbles = 0;

interface VoiceSource {
  mid?: string;
  format?: string;
  media: Pick<ReturnType<typeof useMediaAddress>, 'url' | 'ask'>;
}

const complain = () =>
  toast.warning({
    content: getText('messagePageBody.error.unkonwnAudio', '播放失败！'),
    duration: ERROR_SECONDS,
  });

/** Plays the voice of a message. Its place is the part that was played, from 0 to 1. */
export function useVoice({ mid = '', format, media }: VoiceSource) {
  const [isLoading, setLoading] = useState(false);
  const [isPlaying, setPlaying] = useState(false);
  const [place, setPlace] = useState(0);
  // The number keeps two bubbles of the same voice apart, and the ending is what `endByMid` looks
  // for. With `bubbles` at 2 and the mid "70" the key is "3_70".
  const [key] = useState(() => {
    bubbles += 1;
    return `${bubbles}_${mid}`;
  });
  const player = useRef<AudioPlayer>(undefined);
  /** An address that was known may have run out: the server gives a new one, once. */
  const isFresh = useRef(false);
  const [isHeld, setHeld] = useState(false);
  // The same as `isHeld`, but readable at once. The player's handlers are made once and would go
  // on seeing the state of the render that made them.
  const held = useRef(false);
  /** Whether the voice's address is known. An expired one is replaced when it plays. */
  const [canPlay, setCanPlay] = useState(false);
  // Never goes back to false, so `toggle` can still ask for an address when `media.url` is empty
  // again.
  if (media.url && !canPlay) setCanPlay(true);

  // Kept in state because a throttle made anew with each render would hold nothing back.
  const [fail] = useState(() => throttle(complain, ERRORS_MS, { trailing: false }));

  function hold(isNow: boolean): void {
    held.current = isNow;
    setHeld(isNow);
  }

  function close(): void {
    player.current?.destroy();
    player.current = undefined;
    voicePlayers.delete(key);
  }

  async function onError(): Promise<void> {
    // Must come before the new try: `start` keeps a player that exists, and would otherwise play
    // the broken one again.
    close();
    setPlaying(false);
    hold(false);
    if (!isFresh.current && (await startAnew())) return;
    setLoading(false);
    fail();
  }

  async function startAnew(): Promise<boolean> {
    // Set before waiting, so that an error of the new player ends in the complaint and not in
    // another round.
    isFresh.current = true;
    setLoading(true);
    const url = await media.ask(false);
    if (url) start(url);
    else setLoading(false);
    return url !== '';
  }

  function create(src: string): AudioPlayer {
    const made = new AudioPlayer({
      src,
      ext: format,
      readyHandler: () => setLoading(false),
      endHandler: () => setPlace(0),
      errorHandler: () => void onError(),
      playingChange: setPlaying,
      timeupdateHandler(at, length) {
        // A length of 0 or NaN, as before the recording has loaded, fails the comparison. At 4 of
        // 10 seconds the place is 0.4. While the user drags, the reports must not pull the slider
        // away from him.
        if (length > 0 && !held.current) setPlace(Math.min(at / length, 1));
      },
    });
    voicePlayers.add(key, made);
    return made;
  }

  function start(url: string, from = place): void {
    const isNew = player.current === undefined;
    player.current ??= create(url);
    if (isNew) setLoading(true);
    voicePlayers.play(key);
    // `place` is a share and the player wants seconds: 0.4 of 10 seconds is 4. Without a known
    // length there is nothing to seek.
    const length = player.current.getDuration();
    if (from > 0 && length > 0) player.current.setTime(from * length);
    if (from < 1) player.current.play();
    else player.current.end();
  }

  useEffect(
    () => () => {
      player.current?.destroy();
      voicePlayers.delete(key);
      fail.cancel();
    },
    [key, fail],
  );

  return {
    canPlay,
    isLoading,
    isPlaying,
    isHeld,
    place,
    toggle(): void {
      if (isPlaying) player.current?.pause();
      else if (media.url) start(media.url);
      else if (canPlay && !isLoading) void startAnew();
    },
    hold(): void {
      hold(true);
      player.current?.pause();
    },
    move(to: number): void {
      setPlace(to);
      // Moved without a hold, as by the keyboard, the voice jumps at once; during a hold the jump
      // waits for `release`.
      if (!held.current) player.current?.setTime(to * player.current.getDuration());
    },
    release(): void {
      // A pointer that goes up or is cancelled without a hold must not start the voice.
      if (!held.current) return;
      hold(false);
      if (media.url) start(media.url);
    },
  };
}

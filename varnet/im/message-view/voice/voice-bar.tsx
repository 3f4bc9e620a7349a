/*
 * Draws the button, the track and the time of a voice, and hands clicks and drags back to
 * `useVoice`. It has no state of its own: `place`, from 0 to 1, gives the width of the bar, the
 * value of the slider and the time played, so these move together.
 */
import './voice.css';
import { classNames } from 'component-kit/class-names';
import { getText } from '../../../shared/lang';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import type { useVoice } from './use-voice';

/**
 * 5999 seconds, shown as "99:59", the most that two digits on each side can tell.
 */
const LONGEST_S = 99 * 60 + 59;
/**
 * The slider counts in whole steps: a place of 0.5 stands at 500, and moving it to 250 gives back
 * 0.25.
 */
const STEPS = 1000;

const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** Minutes and seconds; messages name any length. */
function timeText(seconds: number): string {
  // Negative lengths and NaN fail the comparison and show "00:00". 75.4 seconds are rounded to 75
  // and show "01:15".
  const whole = seconds > 0 ? Math.min(Math.round(seconds), LONGEST_S) : 0;
  return `${twoDigits(Math.floor(whole / 60))}:${twoDigits(whole % 60)}`;
}

interface VoiceBarProps {
  voice: ReturnType<typeof useVoice>;
  /** Seconds. */
  length: number;
}

/** Starts and pauses a voice, and tells where it is. */
export function VoiceBar({ voice, length }: VoiceBarProps) {
  const { canPlay, isLoading, isPlaying, isHeld, place } = voice;
  // Holding the slider pauses the voice. Without `isHeld` the slider would be disabled in the
  // middle of the drag.
  const isActive = isPlaying || isHeld;
  const title = isPlaying
    ? getText('messagePage.audio.pause', '暂停')
    : getText('messagePage.audio.play', '播放');
  return (
    <div className={classNames('msg-audio', isActive && 'is-playing')}>
      <button
        type="button"
        className="tool"
        title={title}
        disabled={!canPlay}
        onClick={voice.toggle}
      >
        {isLoading ? (
          <i className="voice-spinner" />
        ) : (
          <SvgIcon type={isPlaying ? 'iconyuyinzanting' : 'iconyuyinbofang'} />
        )}
      </button>
      <span className="voice-track">
        <i style={{ width: `${place * 100}%` }} />
        <input
          type="range"
          max={STEPS}
          value={Math.round(place * STEPS)}
          disabled={!isActive}
          aria-label={getText('messagePage.audio.place', '播放进度')}
          aria-valuetext={timeText(place * length)}
          onPointerDown={voice.hold}
          onChange={({ target }) => voice.move(Number(target.value) / STEPS)}
          onPointerUp={voice.release}
          onPointerCancel={voice.release}
        />
      </span>
      <small>{timeText(isActive || place > 0 ? place * length : length)}</small>
    </div>
  );
}

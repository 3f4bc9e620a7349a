/*
 * Shows one tab's emoji as a grid of buttons, loading them when the tab's panel is first shown.
 * The list's length drives both the loading and the keyboard stop from useGridKeys.
 */
import { useEffect, useState } from 'react';
import { useLatest } from '../../../shared/answers/latest';
import { store } from '../../store';
import type { Emoji } from '../../store/emo';
import { useGridKeys } from './grid-keys';

interface EmojiGridProps {
  tabId: string;
  isShown: boolean;
  onChoose(emoji: Emoji): void;
}

/** The emoji of one tab. Where none have come, they are asked for again at the next opening. */
export function EmojiGrid({ tabId, isShown, onChoose }: EmojiGridProps) {
  const [emojis, setEmojis] = useState<readonly Emoji[]>([]);
  const latest = useLatest();
  const { grid, tabIndexOf } = useGridKeys(emojis.length);
  const isMissing = isShown && emojis.length === 0;
  useEffect(() => {
    // An empty answer leaves isMissing true, so the effect doesn't run again and ask in a loop.
    // Closing the panel makes it false, and the next opening asks once more.
    if (isMissing) void latest.use(store.action.emo.getEmoDetail(tabId), setEmojis);
  }, [isMissing, latest, tabId]);
  return (
    <div className="emo-grid" {...grid}>
      {emojis.map((emoji, index) => (
        <button
          key={emoji.tips}
          type="button"
          title={emoji.tips}
          tabIndex={tabIndexOf(index)}
          onClick={() => onChoose(emoji)}
        >
          <img src={emoji.url} alt={emoji.tips} />
        </button>
      ))}
    </div>
  );
}

import { useEffect, useState } from 'react';
import { useLatest } from '../../../shared/answers/latest';
import { store } from '../../store';
import type { Emoji } from '../../store/emo';

interface EmojiGridProps {
  tabId: string;
  isShown: boolean;
  onChoose(emoji: Emoji): void;
}

/** The emoji of one tab. Where none have come, they are asked for again at the next opening. */
export function EmojiGrid({ tabId, isShown, onChoose }: EmojiGridProps) {
  const [emojis, setEmojis] = useState<readonly Emoji[]>([]);
  const latest = useLatest();
  const isMissing = isShown && emojis.length === 0;
  useEffect(() => {
    if (isMissing) void latest.use(store.action.emo.getEmoDetail(tabId), setEmojis);
  }, [isMissing, latest, tabId]);
  return (
    <div className="emo-grid">
      {emojis.map((emoji) => (
        <button key={emoji.tips} type="button" title={emoji.tips} onClick={() => onChoose(emoji)}>
          <img src={emoji.url} alt={emoji.tips} />
        </button>
      ))}
    </div>
  );
}

import type { Mention, RemovedMention } from './api';
import { isMention } from './nodes';

const TOLD_AFTER = 150;

/** Tells when the last mention of somebody has gone from the text. */
export function mentionWatch(area: HTMLElement, onRemoved: (mention: RemovedMention) => void) {
  let known = new Map<string, Mention>();
  const unselected = new Set<string>();
  const timers = new Map<string, ReturnType<typeof setTimeout>>();

  const find = () =>
    new Map(
      [...area.getElementsByClassName('item-at')].filter(isMention).flatMap(({ dataset }) => {
        const { uid, name } = dataset;
        return uid && name ? [[uid, { uid, name }] as const] : [];
      }),
    );

  function tellSoon(mention: Mention): void {
    const { uid } = mention;
    clearTimeout(timers.get(uid));
    const tell = (): void => {
      timers.delete(uid);
      const _isAtUnselected = unselected.delete(uid);
      // It may have come back meanwhile.
      if (!find().has(uid)) onRemoved({ ...mention, ...(_isAtUnselected && { _isAtUnselected }) });
    };
    timers.set(uid, setTimeout(tell, TOLD_AFTER));
  }

  return {
    check(): void {
      const now = find();
      for (const mention of known.values()) if (!now.has(mention.uid)) tellSoon(mention);
      known = now;
    },
    /** Notes that the next removal of this person comes from the menu. */
    expect: (uid: string) => void unselected.add(uid),
    stop: () => timers.forEach(clearTimeout),
  };
}

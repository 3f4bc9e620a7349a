import { createContext, type RefObject, use, useLayoutEffect, useRef, useState } from 'react';
import { getText } from '../../../shared/lang';
import { mainAction, mainState } from '../../../shared/page';
import type { MessageBody } from '../../../shared/types';

/** The composer takes 5,000 letters, and puts line breaks between them and the pictures around them. */
const MOST_LETTERS = 5002;
/** Some letters are written with five signs: "&" as "&amp;", and some emoji. */
const MOST_SIGNS = 5 * MOST_LETTERS;
/**
 * Entities that clients write for one character. Others, such as accents, come only from people who
 * pile them up.
 */
const ENTITIES = /&(?:amp|lt|gt|quot|nbsp|#34|#39);/g;
/** What follows the first code point of a character: accents, skin tones, and joined emoji. */
const FURTHER_SIGNS = /[\p{M}\p{Emoji_Modifier}]|\u200d./gsu;
/** The second halves of surrogate pairs. */
const SECOND_HALVES = /[\uDC00-\uDFFF]/g;

/** Whether a text is larger than any that a client of ours sends. */
export function isHuge(text: string): boolean {
  if (text.length <= MOST_LETTERS) return false;
  if (text.length > MOST_SIGNS) return true;
  const letters = text.replace(ENTITIES, '&').replace(FURTHER_SIGNS, '').replace(SECOND_HALVES, '');
  return letters.length > MOST_LETTERS;
}

/** True where messages are printed or copied as a whole. */
export const WholeMessages = createContext(false);

interface HeightLimit {
  /** The element that is cut short. */
  limited: RefObject<HTMLDivElement | null>;
  isFolded: boolean;
  unfold(): void;
}

/**
 * Cuts a long message short where the user wants that. What grows later stays whole. A message too large
 * for any client of ours starts folded in any case: its bubble draws the beginning alone.
 */
export function useHeightLimit(msg: MessageBody, isHuge: boolean): HeightLimit {
  const limited = useRef<HTMLDivElement>(null);
  const [isTall, setTall] = useState(() => mainState()?.mainInfo.msgHeightLimit === true);
  const [isWhole, setWhole] = useState(use(WholeMessages));
  // biome-ignore lint/correctness/useExhaustiveDependencies: an edited message may be shorter
  useLayoutEffect(() => {
    // Measuring costs a layout for each message.
    if (!isTall) return;
    const setState = ({ detailFolded }: { detailFolded: boolean }) => setTall(detailFolded);
    mainAction()?.mainInfo.initMsgHeightLimit({ setState }, limited.current);
  }, [msg]);
  return { limited, isFolded: !isWhole && (isHuge || isTall), unfold: () => setWhole(true) };
}

export const Unfold = ({ onClick }: { onClick(): void }) => (
  <button type="button" className="msg-unfold panel-link-default" onClick={onClick}>
    {getText('messagePage.body.showAll', '显示全文')}
  </button>
);

import { observer } from 'mobx-react';
import { type ComponentProps, use, useMemo } from 'react';
import { beginningOf, innerHtml } from '../../../shared/messages';
import { usePages } from '../use-pages';
import { isHuge, WholeMessages } from './height-limit';

/** Characters in a piece: enough to fill a folded bubble, and drawn in one go. */
const PIECE = 1000;
/** Class of the element that stands for the part not drawn yet. */
export const REST = 'msg-text-rest';

/** A piece ends after a line, else after a blank, else before what may be an address. */
const PIECE_OF_WORDS = /^(?:.*\n|.*\s|.*[^!-~]|.*)/s;

function piecesOf(text: string): string[] {
  const pieces: string[] = [];
  for (let start = 0; start < text.length; ) {
    const next = beginningOf(text.slice(start, start + PIECE + 1), PIECE);
    const isLast = start + next.length === text.length;
    const piece = isLast ? next : (PIECE_OF_WORDS.exec(next)?.[0] ?? next);
    pieces.push(piece);
    start += piece.length;
  }
  return pieces;
}

interface WrittenProps {
  text: string;
  toHtml(text: string): string;
  /** Only the beginning is drawn. */
  isFolded: boolean;
}

/**
 * A component of its own, so that it isn't drawn again with each further piece: a long text has
 * hundreds.
 */
const Piece = observer(function Piece({ text, toHtml }: Pick<WrittenProps, 'text' | 'toHtml'>) {
  // biome-ignore lint/security/noDangerouslySetInnerHtml: the conversion has escaped what people wrote
  return <span dangerouslySetInnerHTML={innerHtml(toHtml(text))} />;
});

/** A text that takes seconds as a whole: the next piece is drawn when its reader gets there. */
function Pieces({ text, toHtml, isFolded }: WrittenProps) {
  const pieces = useMemo(() => piecesOf(text), [text]);
  const isWhole = use(WholeMessages);
  const [count, end] = usePages(1);
  const shown = isWhole ? pieces : pieces.slice(0, count);
  return (
    <>
      {shown.map((piece, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the pieces have nothing but their order
        <Piece key={index} text={piece} toHtml={toHtml} />
      ))}
      {shown.length < pieces.length && <span className={REST} ref={isFolded ? undefined : end} />}
    </>
  );
}

/** The properties of an element that shows what somebody has written. */
export const written = (
  text: string,
  toHtml: WrittenProps['toHtml'],
  isFolded = false,
): Pick<ComponentProps<'div'>, 'children' | 'dangerouslySetInnerHTML'> =>
  isHuge(text)
    ? { children: <Pieces text={text} toHtml={toHtml} isFolded={isFolded} /> }
    : { dangerouslySetInnerHTML: innerHtml(toHtml(text)) };

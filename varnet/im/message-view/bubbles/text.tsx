/*
 * Draws text messages and the words of quotes in a bubble that folds when they are too high. Both
 * kinds go through wordsOf, which sends a missing text to SummaryMessage and any other, even an
 * empty one, to Words. There one converter serves the search for emojis as well as the text
 * itself.
 */
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { useMemo } from 'react';
import { beginningOf, kinds, mentionedIn, msgTxt2html } from '../../../shared/messages';
import type { BubbleProps } from '../item';
import { Bubble } from './bubble';
import { emojis } from './emoji';
import { isHuge, Unfold, useHeightLimit } from './height-limit';
import { useMentionReaders } from './mention-readers';
import { SummaryMessage } from './summary';
import { written } from './written';

interface WordsProps {
  value: string;
  message: BubbleProps;
}

const Words = observer(function Words({ value, message }: WordsProps) {
  const { data, keyword } = message;
  const { msg, readUids } = data;
  // Kept until the text changes, so the check isn't repeated when only the readers or the keyword
  // do.
  const isLarge = useMemo(() => isHuge(value), [value]);
  const { limited, isFolded, unfold } = useHeightLimit(msg, isLarge);
  useMentionReaders(message);
  const toHtml = (text: string) =>
    msgTxt2html(text, mentionedIn(msg), emojis(), keyword, readUids?.map(String));
  // Of a large text only the beginning is converted for this check, so an emoji further down
  // doesn't give the bubble the emoji class.
  const hasEmoji = toHtml(isLarge ? beginningOf(value) : value).includes('<img data-emoji');
  return (
    <Bubble
      message={message}
      look="text"
      canQuote
      box={{ className: hasEmoji ? 'msg-info-emo' : undefined }}
    >
      <div
        ref={limited}
        className={classNames('msg-copy-el', isFolded && 'msg-detail-folded')}
        {...written(value, toHtml, isFolded)}
      />
      {isFolded && <Unfold onClick={unfold} />}
    </Bubble>
  );
});

/** A damaged message has no text, which is something else than an empty one. */
const wordsOf = (value: string | undefined, message: BubbleProps) =>
  value === undefined ? <SummaryMessage {...message} /> : <Words value={value} message={message} />;

export const TextMessage = (props: BubbleProps) => wordsOf(kinds.text.read(props.data.msg), props);

export const QuoteMessage = (props: BubbleProps) =>
  wordsOf(kinds.quote.read(props.data.msg).val, props);

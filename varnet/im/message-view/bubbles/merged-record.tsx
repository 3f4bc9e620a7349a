/*
 * Draws forwarded messages as a card with a title and the first lines of their summary; a click
 * opens the whole list.
 */
import './cards.css';
import { type MouseEvent, useEffect, useState } from 'react';
import { getText } from '../../../shared/lang';
import { beginningOf, decodeHTML, kinds } from '../../../shared/messages';
import { text } from '../../../shared/values/read';
import type { BubbleProps } from '../item';
import { type RecordOwner, showDetailList } from '../merged';
import { Bubble } from './bubble';
import { CardButton } from './card-button';

const LINES = 4;
const NOTICE_LABEL = /^\[强通知\] ?/;

/** Several messages that were forwarded as one. */
export function CombineMessage(props: BubbleProps) {
  const { title, msgs, sum } = kinds.mergedRecord.read(props.data.msg);
  // One object for the component's lifetime, shared with showDetailList. The cleanup therefore
  // runs on unmount and removes the list found in _combineModal, if there is one.
  const [owner] = useState<RecordOwner>(() => ({}));
  useEffect(() => () => owner._combineModal?.remove(), [owner]);
  const open = ({ nativeEvent }: MouseEvent) => showDetailList(nativeEvent, title, msgs, owner);
  const lines = sum.slice(0, LINES).map((line, index) => {
    // Relies on sum and msgs having the same order. Only a strong notice loses its label: "[强通知]
    // Hello" becomes "Hello", while an ordinary text that starts that way keeps it.
    const isNotice = text(msgs[index]?.r?.type) === kinds.strongNotice.type;
    return decodeHTML(beginningOf(isNotice ? line.replace(NOTICE_LABEL, '') : line));
  });
  return (
    <Bubble message={props} look="combine" box={{ className: 'msg-card msg-combine' }}>
      <CardButton onClick={open}>
        <div className="card-title">
          {beginningOf(title) || getText('messagePage.merged.title', '聊天记录')}
        </div>
        {lines.map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines have nothing but their order
          <small key={index} className="one-line">
            {line}
          </small>
        ))}
      </CardButton>
    </Bubble>
  );
}

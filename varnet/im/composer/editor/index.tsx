import './editor.css';
import { observer } from 'mobx-react';
import { useId, useLayoutEffect, useRef, useState } from 'react';
import { getText } from '../../../shared/lang';
import { beginningOf, decodeHTML } from '../../../shared/messages';
import { ToolButton } from '../../../shared/widgets/tool-button';
import type { MessageEditorProps } from './api';
import { startEditor } from './editor';
import { AREA_CLASS } from './nodes';
import { EditorState } from './state';

export type * from './api';

/** Of the element that says with whom the conversation is. */
export const NAME_ID = 'im-chat-name';

function Quote({ text }: { text?: string }) {
  const shown = text
    ? decodeHTML(beginningOf(text))
    : getText('messageEditor.badQuote', '异常数据');
  const remove = getText('messageEditor.clearQuote', '取消引用');
  return (
    <div className="quote-draft">
      <span className="one-line" title={shown}>
        {shown}
      </span>
      <ToolButton
        icon="close"
        title={remove}
        onClick={() => window._msgInputCom?.clearQuote(() => window._msgInputCom?.focus())}
      />
    </div>
  );
}

/** Where a message is written. Give it the conversation's id as its key. */
export const MessageEditor = observer(function MessageEditor(props: MessageEditorProps) {
  const newest = useRef(props);
  useLayoutEffect(() => {
    newest.current = props;
  });
  const [state] = useState(() => new EditorState());
  const [start] = useState(
    () => (area: HTMLDivElement) => startEditor(area, state, () => newest.current),
  );
  const { quote, draftReading } = state;
  const id = useId();
  return (
    <div className="msg-rich-text">
      {quote && <Quote text={quote.origtxt} />}
      {draftReading && (
        <div className="msg-rich-text-reading">
          {getText('messageEditor.reading', '读取草稿中...')}
        </div>
      )}
      {/* What stands in it belongs to the editor: React never gives it children. */}
      {/* biome-ignore lint/a11y/useSemanticElements: no field holds pictures */}
      <div
        ref={start}
        id={id}
        className={AREA_CLASS}
        role="textbox"
        aria-multiline
        // Who hears the page is told to whom he writes, too.
        aria-labelledby={`${id} ${NAME_ID}`}
        aria-label={getText('messageEditor.label', '消息输入框')}
        spellCheck={false}
        tabIndex={0}
      />
    </div>
  );
});

import { front } from 'component-kit/front';
import { useTyped } from 'component-kit/use-typed';
import { debounce } from 'lodash-es';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { type KeyboardEvent, useEffect, useMemo, useRef, useState } from 'react';
import { getText } from '../../shared/lang';
import { ToolButton } from '../../shared/widgets/tool-button';
import { AtMenu, type MentionMenu } from '../members/mention-menu';
import { isMenuKey } from '../members/mention-menu/menu';
import type { MessageConversation } from '../message-view';
import type { RecordSearch, Sender } from './search';

const FILTER_DELAY_MS = 150;

function Tag({ sender, onRemove }: { sender: Sender; onRemove(): void }) {
  const remove = getText('records.removeSender', '移除');
  return (
    <li>
      <span className="one-line" title={sender.name}>
        {sender.name}
      </span>
      <ToolButton icon="close" title={remove} onClick={onRemove} />
    </li>
  );
}

interface SendersProps {
  search: RecordSearch;
  session: MessageConversation;
}

/** Whose messages are looked for. */
export const Senders = observer(function Senders({ search, session }: SendersProps) {
  const { id: sessionId, type: sessionType } = session;
  const isGroup = sessionType === ondrel.CONVERSATION_TYPE_GROUP;
  const title = isGroup
    ? getText('records.groupMembers', '群成员')
    : getText('records.members', '成员');
  const placeholder = isGroup
    ? getText('records.chooseGroupMembers', '选择群成员')
    : getText('records.chooseMembers', '选择成员');
  const [typed, setTyped] = useState('');
  const field = useRef<HTMLInputElement>(null);
  const menu = useRef<MentionMenu>(null);
  const filter = useMemo(
    () => debounce((keyword: string) => menu.current?.filterMenus(keyword), FILTER_DELAY_MS),
    [],
  );
  useEffect(() => {
    menu.current?.setMultiple(true);
    return () => filter.cancel();
  }, [filter]);

  const words = useTyped(typed, (keyword) => {
    setTyped(keyword);
    void filter(keyword);
  });

  const toggle = (sender: Sender) => {
    // Closes the menu, which opens again for the next name.
    field.current?.blur();
    if (search.toggleSender(sender)) setTyped('');
    field.current?.focus();
    filter.cancel();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // An input method uses these keys itself.
    if (event.nativeEvent.isComposing) return;
    if (isMenuKey(event.key)) filter.flush();
    if (!menu.current?.cmdByKeyCode(event.keyCode)) return;
    event.preventDefault();
    event.stopPropagation();
  };
  return (
    <>
      <h4>{title}</h4>
      {search.fromUsers.length > 0 && (
        <ul className="from-users">
          {search.fromUsers.map((sender) => (
            <Tag key={sender.uid} sender={sender} onRemove={() => search.toggleSender(sender)} />
          ))}
        </ul>
      )}
      <div className="sender-field">
        <input
          ref={field}
          {...words}
          placeholder={placeholder}
          aria-label={placeholder}
          spellCheck={false}
          // Who presses something beside it gets the caret back, without the menu.
          onFocus={({ target }) => front.isLedTo(target) && void filter(typed)}
          onClick={() => void filter(typed)}
          onBlur={() => {
            filter.cancel();
            menu.current?.close();
          }}
          onKeyDown={onKeyDown}
        />
        <AtMenu
          ref={menu}
          isChoseMember
          sessionId={sessionId}
          sessionType={sessionType}
          selectedUsers={search.fromUsers}
          onSelected={toggle}
          onUnselected={toggle}
        />
      </div>
    </>
  );
});

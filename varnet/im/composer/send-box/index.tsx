import './send-box.css';
import { Loading } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import ondrel from 'ondrel';
import { type MouseEvent, useState } from 'react';
import { AtMenu } from '../../members/mention-menu';
import { store } from '../../store';
import { MessageEditor, type ModifyInfo } from '../editor';
import { type IntakeItem, MAX_FILE_COUNT } from '../files';
import { keepBegun } from './begun';
import { EditButtons, SendButtons } from './buttons';
import { loadHotKey, type SendHotKey, storeHotKey } from './hot-key';
import { onEditorKey } from './keys';
import { useRequests } from './requests';
import { submit } from './submit';
import { useCover } from './use-cover';
import { useMentions } from './use-mentions';

interface SendBoxProps {
  /** Also its key: each conversation has a send box of its own. */
  sessionId: string;
  /** Files wait to be sent: nothing is typed meanwhile. */
  hasSendFile: boolean;
  sendFiles(files: readonly IntakeItem[]): void;
}

/**
 * Whether a click leaves the focus alone: the text has it already, and buttons that open a menu
 * keep it for the menu's keys.
 */
const keepsFocus = ({ target }: MouseEvent): boolean =>
  target instanceof Element && target.closest('[aria-haspopup], .msg-rich-text-inner') !== null;

export function SendBox({ sessionId, hasSendFile, sendFiles }: SendBoxProps) {
  const [hotKey, setHotKey] = useState<SendHotKey>(loadHotKey);
  const [modifyInfo, setModifyInfo] = useState<ModifyInfo | null>(null);
  const { isCovered, cover, end } = useCover();
  const mentions = useMentions();
  const { menu, selectedUsers, onSelected, onUnselected, onMultipleChange } = mentions;
  useRequests(onSelected);
  const isGroup =
    store.state.session.sessionInfo.get(sessionId)?.type === ondrel.CONVERSATION_TYPE_GROUP;

  const send = (): void => {
    const saving = isCovered ? undefined : submit(sessionId);
    if (saving) void cover(saving);
  };
  const chooseHotKey = (key: SendHotKey): void => {
    setHotKey(key);
    storeHotKey(key);
  };
  /**
   * Focuses the editor after a press on a button, so that the user goes on writing, also after a
   * dialog that the button opens.
   */
  const focus = (event: MouseEvent): void => {
    if (!isCovered && !keepsFocus(event)) window._msgInputCom?.focus();
  };
  return (
    <div
      className={classNames('im-send-box', modifyInfo && 'has-modify', isCovered && 'is-busy')}
      // Captured, to run before the button's own handler: a dialog then gives the focus back to the
      // editor.
      onClickCapture={focus}
    >
      <MessageEditor
        sessionId={sessionId}
        maxImgCount={MAX_FILE_COUNT}
        sendFiles={sendFiles}
        onChange={(kind) => {
          keepBegun();
          mentions.onChange(kind);
          end();
        }}
        onRemoveAt={mentions.onRemoveAt}
        onModifyInfoChange={setModifyInfo}
        onKeyDown={(event) =>
          onEditorKey(event, {
            hotKey,
            isBlocked: hasSendFile,
            menu: menu.current,
            followNow: mentions.followNow,
            submit: send,
          })
        }
      />
      {isGroup && (
        <AtMenu
          ref={menu}
          sessionId={sessionId}
          getRangePosition={() => window._msgInputCom?.getRangePosition()}
          selectedUsers={selectedUsers}
          onSelected={onSelected}
          onUnselected={onUnselected}
          onMultipleChange={onMultipleChange}
        />
      )}
      <div className="send-row">
        {modifyInfo ? (
          <EditButtons hotKey={hotKey} id={modifyInfo.id} submit={send} />
        ) : (
          <SendButtons hotKey={hotKey} onHotKey={chooseHotKey} submit={send} />
        )}
      </div>
      {isCovered && <Loading wrapperClassName="send-box-saving" />}
    </div>
  );
}

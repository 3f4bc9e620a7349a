import './send-box.css';
import { Loading } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { type MouseEvent, useState } from 'react';
import { MessageEditor, type ModifyInfo } from '../editor';
import { type IntakeItem, MAX_FILE_COUNT } from '../files';
import { EditButtons, SendButtons } from './buttons';
import { loadHotKey, type SendHotKey, storeHotKey } from './hot-key';
import { onEditorKey } from './keys';
import { useRequests } from './requests';
import { submit } from './submit';

export interface SendBoxProps {
  /** Also its key: each conversation has a send box of its own. */
  sessionId: string;
  /** Files wait to be sent: nothing is typed meanwhile. */
  hasSendFile: boolean;
  sendFiles(files: readonly IntakeItem[]): void;
}

/** Buttons and menus keep the focus that a click gives them. */
const isControl = ({ target }: MouseEvent): boolean =>
  target instanceof Element && target.closest('button, [role=menu], .msg-rich-text-inner') !== null;

export function SendBox({ sessionId, hasSendFile, sendFiles }: SendBoxProps) {
  const [hotKey, setHotKey] = useState<SendHotKey>(loadHotKey);
  const [modifyInfo, setModifyInfo] = useState<ModifyInfo | null>(null);
  const [isSaving, setSaving] = useState(false);
  useRequests();

  const send = (): void => {
    if (!isSaving) void submit(sessionId, setSaving);
  };
  const chooseHotKey = (key: SendHotKey): void => {
    setHotKey(key);
    storeHotKey(key);
  };
  const focus = (event: MouseEvent): void => {
    if (!isSaving && !isControl(event)) window._msgInputCom?.focus();
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the keyboard has the editor itself
    <div
      className={classNames('im-send-box', modifyInfo && 'has-modify', isSaving && 'is-busy')}
      onClick={focus}
    >
      <MessageEditor
        sessionId={sessionId}
        maxImgCount={MAX_FILE_COUNT}
        sendFiles={sendFiles}
        onModifyInfoChange={setModifyInfo}
        onKeyDown={(event) =>
          onEditorKey(event, { hotKey, isBlocked: hasSendFile || isSaving, submit: send })
        }
      />
      <div className="send-row">
        {modifyInfo ? (
          <EditButtons hotKey={hotKey} id={modifyInfo.id} submit={send} />
        ) : (
          <SendButtons hotKey={hotKey} onHotKey={chooseHotKey} submit={send} />
        )}
      </div>
      {isSaving && <Loading wrapperClassName="send-box-saving" />}
    </div>
  );
}

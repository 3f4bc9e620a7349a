import './panel.css';
import { Button, Modal } from 'component-kit';
import { observer } from 'mobx-react';
import { useCallback, useEffect, useState } from 'react';
import { fromHere } from '../../../../shared/answers/here';
import { getText } from '../../../../shared/lang';
import { AppCheckbox } from '../../../../shared/widgets/app-checkbox';
import type { FilesToSend } from '../to-send';
import { FileRow } from './file-row';

declare global {
  interface Window {
    /** Prints the files that wait to be sent. */
    _wvq_printFileListData?: () => void;
  }
}

interface SendFilesPanelProps {
  files: FilesToSend;
  /** Whether chosen files are sent at once from now on. */
  hideFileModal: boolean;
  setHideFileModal(): void;
  onClose(): void;
}

const MASK = '-2';
const SEND = '0';

/** What the dialog shows stays while it fades away. */
function useLastShown(files: FilesToSend) {
  const [last, setLast] = useState(files.items);
  if (files.items.length > 0 && files.items !== last) setLast(files.items);
  return files.items.length > 0 ? files.items : last;
}

/** The files that the user has offered wait here until they are ready and he says so. */
export const SendFilesPanel = observer(function SendFilesPanel(props: SendFilesPanelProps) {
  const { files, hideFileModal, setHideFileModal, onClose } = props;
  const items = useLastShown(files);
  const isOpen = files.items.length > 0;
  const isBusy = Boolean(files.work);

  /** After sending, the editor has the focus. */
  const send = useCallback(async () => {
    const sending = files.send();
    const isStillHere = fromHere();
    await sending;
    if (files.items.length === 0 && isStillHere()) onClose();
  }, [files, onClose]);

  const onClickKey = (key: string): false => {
    if (key === SEND) void send();
    else if (key !== MASK) onClose();
    return false;
  };

  useEffect(() => {
    window._wvq_printFileListData = () => console.log([...files.items]);
    return () => {
      window._wvq_printFileListData = undefined;
    };
  }, [files]);

  useEffect(() => {
    if (!isOpen) return;
    const since = performance.now();
    const press = (event: KeyboardEvent) => {
      // The key that has opened the conversation isn't meant for the files that wait there.
      if (event.timeStamp < since) return;
      const isOnControl = event.target instanceof Element && event.target.closest('button, input');
      if (event.repeat || (event.key === 'Enter' && isOnControl)) return;
      if (event.key === 'Escape') onClose();
      if (event.key !== 'Enter') return;
      // Else it would also press the button that has the focus once the dialog has gone.
      event.preventDefault();
      void send();
    };
    document.addEventListener('keydown', press);
    return () => document.removeEventListener('keydown', press);
  }, [isOpen, send, onClose]);

  const summary = getText('sendFile.text1', '共{text}项，{text1}项可发送', {
    text: items.length,
    text1: files.sendable.length,
  });
  const foot = (
    <div className="kv-modal--footer send-files-foot">
      <AppCheckbox checked={hideFileModal} onChange={setHideFileModal}>
        {getText('sendFile.atOnce', '下次选择文件直接发送')}
      </AppCheckbox>
      <Button onClick={onClose}>{getText('sendFile.cancel', '取消(Esc)')}</Button>
      <Button type="primary" loading={isBusy} disabled={!files.isReady} onClick={() => void send()}>
        {getText('sendFile.send', '发送(Enter)')}
      </Button>
    </div>
  );
  return (
    <Modal
      className="send-files"
      visible={isOpen}
      title={getText('sendFile.title', '传输文件')}
      footer={foot}
      onClickKey={onClickKey}
    >
      <p className="send-files-sum">{summary}</p>
      <ul className="send-files-list" aria-busy={isBusy}>
        {items.map((item, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: an item is replaced by what it becomes, in its place
          <FileRow key={index} item={item} onRemove={() => files.remove(item)} />
        ))}
      </ul>
    </Modal>
  );
});

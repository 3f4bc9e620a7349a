/*
 * Gives file and picture messages their drag handlers: the start hands the browser a DownloadURL
 * and remembers the message in dragMsgData for a drop inside the window. The end of the drag or a
 * mouseup, whichever comes, clears it again.
 */
import { action } from 'mobx';
import ondrel from 'ondrel';
import { loginText } from '../../../shared/page';
import type { DragMessage, MainInfoState } from './state';

interface DraggedFile extends Record<string, unknown> {
  mid?: string;
  name?: string;
  md5?: string;
  ext?: string;
}

/**
 * Adds the extension only where it isn't there yet: plan with pdf gives plan.pdf, and plan.pdf
 * stays. A picture goes by its md5 if it has one.
 */
function fileNameOf(messageType: string, { name = '', md5, ext }: DraggedFile): string {
  const own = messageType === ondrel.MESSAGE_TYPE_IMG && md5 ? md5 : name;
  return !ext || own.endsWith(`.${ext}`) ? own : `${own}.${ext}`;
}

/** Files and pictures of messages that are dragged out of the window, or onto a conversation. */
export function draggedMessages(state: MainInfoState) {
  const setDragMsgData = action('拖拽消息数据', (value: DragMessage | null = null) => {
    state.dragMsgData = value;
  });

  const clearDragMsgData = (): void => {
    // Clearing twice does no harm: the value is null already and the listener gone.
    setDragMsgData(null);
    window.removeEventListener('mouseup', clearDragMsgData);
  };

  return {
    setDragMsgData,
    clearDragMsgData,

    /** What a file or picture message needs to be dragged out of the window. */
    getDragMsgAttrs: (messageType: string, value: DraggedFile) => ({
      draggable: true,
      onDragStart: (drag: { dataTransfer: Pick<DataTransfer, 'setData'> }) => {
        const address = loginText('imgUrlPrefix') + encodeURIComponent(value.mid ?? '');
        const download = `application/octet-stream:${fileNameOf(messageType, value)}:${address}`;
        drag.dataTransfer.setData('DownloadURL', download);
        setDragMsgData({ messageType, value: { ...value } });
        window.addEventListener('mouseup', clearDragMsgData);
      },
      onDragEnd: clearDragMsgData,
    }),
  };
}

/*
 * Loads a picture and then lets the user send it to conversations. ForwardPicture first shows a
 * small modal, which tells of the loading or of its failure, and gives way to SendTo once the file
 * is wrapped in a message. The modal, SendTo and a logout all end in the same close, which removes
 * the layer and reports the result.
 */
import { Modal } from 'component-kit';
import { useStable } from 'component-kit/use-stable';
import ondrel from 'ondrel';
import { useEffect, useRef, useState } from 'react';
import { useLatest } from '../../../shared/answers/latest';
import { getFile } from '../../../shared/host/named-files';
import { getText } from '../../../shared/lang';
import type { Outgoing } from '../../../shared/messages';
import { bus } from '../../../shared/page';
import { main } from '../../../shared/page/event-names';
import { type DialogProps, openPicker } from '../../pickers/frame';
import { SendTo } from '../../pickers/send-to';
import { type FetchedPicture, fetchImgBlob } from './fetch-picture';

export interface PictureRequest {
  imgUrl?: string;
  /** Told once, whether anything was sent. */
  onCallback?(isSent: boolean): void;
}

const MASK = '-2';

async function load(address?: string): Promise<FetchedPicture> {
  // A missing address is caught here so that the user reads about forwarding instead of the more
  // technical message of fetchImgBlob.
  if (address) return fetchImgBlob(address);
  return { errMsg: getText('forwardPicture.none', '缺少有效的转发信息！') };
}

const messageOf = (file: File): Outgoing => ({
  messageType: ondrel.MESSAGE_TYPE_IMG,
  value: { key: 'img', file },
});

type Loaded = { errMsg: string } | { messages: Outgoing[] };

function ForwardPicture({ layer, imgUrl, onCallback }: PictureRequest & DialogProps) {
  const latest = useLatest();
  const [loaded, setLoaded] = useState<Loaded>();
  // A ref and not a state, as a second call in the same tick must already see it. Whichever way
  // out comes first decides what onCallback is told.
  const isClosed = useRef(false);
  const close = useStable((isSent: boolean) => {
    if (isClosed.current) return;
    isClosed.current = true;
    layer.remove();
    onCallback?.(isSent);
  });
  useEffect(() => {
    void latest.use(load(imgUrl), (picture) => {
      // Compared with undefined, so that even an empty message would count as a failure; it also
      // narrows the type for the lines below.
      if (picture.errMsg !== undefined) return setLoaded({ errMsg: picture.errMsg });
      const { blob, fileName, type } = picture;
      setLoaded({ messages: [messageOf(getFile(blob, fileName, type))] });
    });
  }, [imgUrl, latest]);
  useEffect(() => {
    // One function for both calls, as off has to get the very listener that on was given.
    const leave = () => close(false);
    bus()?.on(main.logout, leave);
    return () => bus()?.off(main.logout, leave);
  }, [close]);

  const title = getText('forwardPicture.title', '转发图片');
  if (loaded && 'messages' in loaded) {
    // The messages live in the state, so SendTo gets the same array with each draw and not a new
    // file every time.
    const { messages } = loaded;
    return (
      <SendTo
        name="SendImgFileMessage"
        layer={layer}
        title={title}
        messages={messages}
        onClose={close}
      />
    );
  }
  return (
    <Modal
      visible
      title={title}
      btn={[
        loaded
          ? { txt: getText('button.know', '我知道了'), type: 'primary' }
          : { txt: getText('button.no', '取消') },
      ]}
      onClickKey={(key) => {
        // Leaving by any key but MASK reports that nothing was sent, also while the picture is
        // still loading.
        if (key !== MASK) close(false);
        return key !== MASK;
      }}
    >
      {loaded
        ? loaded.errMsg
        : getText('forwardPicture.loading', '正在加载要转发的图片文件，请稍等...')}
    </Modal>
  );
}

/** Sends a picture that is shown somewhere else to conversations that the user chooses. */
export function forwardPicture(request: PictureRequest = {}): void {
  openPicker((layer) => <ForwardPicture {...request} layer={layer} />);
}

/*
 * Makes an image item from a sticker. An inline one is handed to the message input; any other is
 * sent at once as an image message, or dropped if no conversation is open.
 */
import ondrel from 'ondrel';
import { choosePlace } from '../../../shared/answers/here';
import { UNNAMED_STICKER } from '../../../shared/messages/kinds/image';
import { sendMessages } from '../../send';
import { store } from '../../store';
import type { Sticker } from '../../store/emo';

const SIZE = '240';

/** Sends a sticker to the open conversation, or puts it into the text where that is its kind. */
export function sendPicEmoji(sticker: Sticker): void {
  const { mid, md5, size, name } = sticker;
  const ext = sticker.ext || 'gif';
  const item = {
    mid,
    md5,
    size,
    ext,
    name,
    width: sticker.width || SIZE,
    height: sticker.height || SIZE,
    sticker: '1',
    tag: name || UNNAMED_STICKER,
  };
  const { current } = store.state.session;
  if (sticker.inline) window._msgInputCom?.insertPicEmoji(item);
  else if (current) {
    // The sent name carries the extension: without a name and ext, the mid "abc" gives "abc.gif".
    // The inserted item keeps the bare name.
    const value = { ...item, key: 'img', name: `${name || mid}.${ext}` };
    choosePlace();
    void sendMessages({ sessionId: current, messageType: ondrel.MESSAGE_TYPE_IMG, value });
    window._msgInputCom?.focus();
  }
}

import zxFuns from '../../../shared/host/zx-funs';
import { getText } from '../../../shared/lang';
import { decodeHTML, type MessageKind, messageFormat } from '../../../shared/messages';
import { copyElement, copyText, getSelectionTxt } from '../../../shared/shared-utils';
import { REST } from '../bubbles/written';
import { isChanging } from '../list/changed';
import type { MenuFile } from './file';
import type { Subject } from './subject';

/** The host takes a local path only as an address. */
const asAddress = (path: string): string => `file://${path.startsWith('/') ? '' : '/'}${path}`;

/** The file's address with its extension, by which the host recognises a picture that it can copy. */
function pictureAddress({ savePath, address, ext }: MenuFile, kind: MessageKind): string {
  if (savePath) return asAddress(savePath);
  return kind.hasPictures && ext && !zxFuns.cpImgExtRegx.test(address)
    ? `${address}#img.${ext}`
    : address;
}

/** What is selected, or else the picture under the pointer, or else the message. */
export async function copy({ data, kind, file, picture, item }: Subject): Promise<void> {
  if (getSelectionTxt()) return void document.execCommand('copy');
  const address = file && pictureAddress(file, kind);
  if (address && zxFuns.cpImgExtRegx.test(address)) {
    if ((await zxFuns.copyImgToClipboard(address)) === true) return;
  }
  if (picture) {
    await copyElement(picture, getText('messagePage.body.picture', '[图片]'));
    return;
  }
  // `.msg-info` would also copy the reactions.
  const [content] = ['.msg-copy-el', '.msg-info'].flatMap(
    (name) => item?.querySelector<HTMLElement>(name) ?? [],
  );
  const whole = decodeHTML(messageFormat({ msg: data.msg }).text);
  // Not all of it may be drawn.
  const isOther = isChanging(data.serverId) || content?.querySelector(`.${REST}`);
  if (isOther) await copyText(whole);
  else if (content) await copyElement(content, whole);
}

/*
 * Reads the text in a picture and opens the picture viewer for the host. Recognition is handed to
 * the shell's `file` functions, and the viewer gets a list built from the addresses. Both take
 * untyped data and drop or refuse values that `text` can't use.
 */
import { codeOf } from '../../../shared/answers/answer';
import { getText } from '../../../shared/lang';
import { mainAction } from '../../../shared/page';
import { list, record, text } from '../../../shared/values/read';
import { open as openPictures } from '../../message-view/preview';
import { done, failed, type PageActions, type PageAnswer } from '../answer';

/** What the picture viewer shows when text recognition has failed. */
const unread = (): string => getText('picPreview.unread', '网络或服务端接口异常，无法识别文字。');

async function imgOcrTxt(data?: unknown): Promise<PageAnswer> {
  const url = text(record(data).url);
  if (!url) return failed(-1, '参数错误');
  const recognise = mainAction()?.file.imgOcrTxt;
  if (!recognise) return failed(-1, '接口异常');
  // A rejection isn't caught here; `run` in the host requests turns it into code -1.
  const answer = await recognise(url);
  const errCode = codeOf(answer);
  return { errCode, errMsg: errCode < 0 ? unread() : text(answer.err_msg), datas: answer.datas };
}

export const pictureActions: PageActions = {
  imgOcrTxt,

  previewImage(data) {
    const { images, current } = record(data);
    const addresses = list(images).flatMap((address) => text(address) ?? []);
    // `fid` and `defFid` are both positions in the filtered list. An unknown `current` gives -1,
    // which `Math.max` lifts to 0, the first picture.
    openPictures({
      imgs: addresses.map((originUrl, fid) => ({ fid, originUrl })),
      defFid: Math.max(0, addresses.indexOf(text(current) ?? '')),
    });
    return done;
  },
};

import { getText } from '../../../shared/lang';
import { record } from '../../../shared/read';
import zxFuns from '../../../shared/zx-funs';
import { type ForwardRequest, forwardMessage } from '../../pickers';
import { done, failed, type PageActions, type PageAnswer } from '../answer';

/** Any window can ask for it as often as it likes: while one dialog stands, further ones are dropped. */
let isAsking = false;

/** Lets the user choose who gets something that came from outside the page. */
async function forward(request: Omit<ForwardRequest, 'onCallback'>): Promise<PageAnswer> {
  if (isAsking) return failed(-1, 'cancel');
  isAsking = true;
  void zxFuns.comeToFront();
  const isSent = await new Promise<boolean>((resolve) => {
    forwardMessage({ ...request, onCallback: resolve });
  });
  isAsking = false;
  return isSent ? done : failed(-1, 'cancel');
}

export const forwardActions: PageActions = {
  shareApp: (card) =>
    forward({ messages: [{ r: { type: '18' }, dt: [{ miniapp: record(card) }] }] }),

  forwardTextMsg: (words) =>
    typeof words === 'string'
      ? forward({
          title: getText('hostForward.title', '选择要转发到的会话'),
          messages: [{ r: { type: '1' }, dt: [{ txt: { v: words } }] }],
        })
      : failed(-1, '缺少要转发的消息内容'),
};

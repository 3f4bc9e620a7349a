/*
 * Turns two host requests into messages for the forwarding picker and waits for what the user
 * chooses. Both actions end in `forward`, which answers `done` for a truthy result of the picker
 * and -1 with 'cancel' for a falsy one. They share the wrapper `choose`, so both come under the
 * same `oneAtATime`.
 */
import { oneAtATime } from '../../../shared/answers/one-at-a-time';
import zxFuns from '../../../shared/host/zx-funs';
import { getText } from '../../../shared/lang';
import { record } from '../../../shared/values/read';
import { type ForwardRequest, forwardMessage } from '../../pickers';
import { done, failed, type PageActions, type PageAnswer } from '../answer';

type Request = Omit<ForwardRequest, 'onCallback'>;

const choose = oneAtATime((request: Request) => {
  void zxFuns.comeToFront();
  // `onCallback` follows the spread, so the promise settles through its own `resolve` whatever the
  // request holds.
  return new Promise((resolve) => forwardMessage({ ...request, onCallback: resolve }));
});

/** Lets the user choose who gets something that came from outside the page. */
const forward = async (request: Request): Promise<PageAnswer> =>
  (await choose(request)) ? done : failed(-1, 'cancel');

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

/*
 * Fetches the user's meeting account through the page's main action, copies its values, and tells
 * problems and copy results in a toast. Each toast replaces the one before: tell closes what
 * closeLast holds and then keeps the closer of the new one. askForAccount returns undefined when
 * it couldn't ask at all, and otherwise an account whose gaps errmsg may explain.
 */
import { getText } from '../../shared/lang';
import { mainAction } from '../../shared/page';
import { copyText } from '../../shared/shared-utils';
import { record, text } from '../../shared/values/read';
import { type ToastCloser, toast } from '../../shared/widgets/toast';

/** The user's account with the outside meeting client; what the server couldn't tell is missing. */
export interface ZoomAccount {
  email?: string;
  /** The password. */
  token?: string;
  capacity?: string;
  /** Why something is missing. */
  errmsg?: string;
}

const SECONDS = 3;

let closeLast: ToastCloser | undefined;

/** Shows a message in place of the last one. */
function tell(kind: 'success' | 'error', content: string): void {
  closeLast?.();
  closeLast = toast[kind]({ content, duration: SECONDS, animate: true });
}

export async function askForAccount(): Promise<ZoomAccount | undefined> {
  const appId = window.__zxZoomAppId;
  const ask = mainAction()?.mainInfo.getZoomAuthByAppId;
  if (!appId) {
    const missing = 'Pellin云控信息中没有 Zoom App 信息，无法打开Zoom视频会议。';
    tell('error', getText('zoomAccount.noApp', missing));
    return undefined;
  }
  if (!ask) {
    const early = 'Pellin应用逻辑暂未就绪，无法打开Zoom视频会议。';
    tell('error', getText('zoomAccount.notReady', early));
    return undefined;
  }
  const answer = record(await ask(appId));
  // The account lies in the datas within datas. The errmsg beside it goes before those of the
  // outer answer.
  const { datas, errmsg } = record(answer.datas);
  const { email, token, meeting_capacity } = record(datas);
  return {
    email: text(email),
    token: text(token),
    capacity: text(meeting_capacity),
    errmsg: text(errmsg) || text(answer.errmsg) || text(answer.err_msg),
  };
}

export async function copy(value: string): Promise<void> {
  if (await copyText(value)) tell('success', getText('zoomAccount.copied', '已复制到剪切板。'));
  else tell('error', getText('zoomAccount.notCopied', '复制失败！'));
}

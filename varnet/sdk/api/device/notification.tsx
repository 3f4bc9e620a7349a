import './device.css';
import { Loading, Message, type MessageCloser, type ShowDom } from 'component-kit';
import type { MsgBoxEntry } from '../../../globals';
import { list, number, type Rec, record, text } from '../../../shared/read';
import { isWhiteListDomain } from '../../trust';
import type { AppBridge, Group, Handler } from '../types';
import { datePicker } from './date-picker';
import { actionSheet, alert, confirm, prompt } from './dialogs';

const KINDS = ['info', 'success', 'error', 'warning', 'none'] as const;
const DEFAULT_TAG = 'by_h5app';

/** Short notices. An app has one at a time that it can name. */
function toasts() {
  const named = new Map<string, MessageCloser>();
  const show: Handler = (data) => {
    const { key, icon, text: content, duration = 2, delay = 0 } = record(data);
    const words = text(content);
    if (!words) return { _code: '1' };
    const kind = KINDS.find((one) => one === icon) ?? 'none';
    return new Promise<void>((resolve) => {
      const name = text(key);
      for (const close of [...named.values()]) close();
      const close = Message[kind]({
        content: words,
        duration: number(duration),
        delay: number(delay),
        onClose() {
          if (name && named.get(name) === close) named.delete(name);
          resolve();
        },
      });
      if (name) named.set(name, close);
    });
  };
  return { show, forget: () => named.clear() };
}

/** Opens the app again with what it has left in a notice. */
const reopen = (app: AppBridge, params: unknown, what: string) => () => {
  const open = app.handler('biz.util.openH5App');
  if (open) open({ appId: app.id, params: { ...record(params), _byDeskNotifyClick: true } });
  else console.error(`${what}点击回馈失败，H5APP运行时不存在 openH5App 方法！`);
};

/** An entry of the host's message box, as far as the app has filled it in. */
function entryOf(app: AppBridge, origin: string, message: Rec): MsgBoxEntry & { origin: string } {
  const { key, icon, name, msg, count, ts, params } = message;
  return {
    key: text(key) ?? '',
    icon: text(icon) ?? '',
    name: text(name) ?? '',
    msg: text(msg) ?? '',
    count: number(count),
    ts: number(ts),
    origin,
    ...(params ? { onClick: reopen(app, params, '桌面消息盒子') } : {}),
  };
}

export function notification(app: AppBridge): Group {
  const { show: toast, forget } = toasts();
  const layers: ShowDom[] = [];
  return {
    destroy: forget,
    alert,
    confirm,
    prompt,
    toast,
    actionSheet,
    showPreloader() {
      layers.push(Loading.show());
    },
    hidePreloader: () => layers.shift()?.remove(),
    datePicker,

    showDeskNotify(data) {
      const { key, title, body, icon, params } = record(data);
      void window.__zxDesktop__?.sendNotify({
        tag: text(key) || DEFAULT_TAG,
        title: text(title) ?? '',
        body: text(body) ?? '',
        avatarUrl: text(icon),
        onClick: params ? reopen(app, params, '桌面通知') : () => {},
      });
    },
    hideDeskNotify(data) {
      const tag = text(record(data).key);
      if (tag) window.__zxDesktop__?.killNotify(tag);
    },

    updateMsgBox(data, other) {
      // A page that was opened by a link has no id. Only ours are believed when they name one.
      const claimed = isWhiteListDomain(other) ? text(other?.id) : '';
      const origin = app.id || claimed || '';
      const entries = list(record(data).msgs).map((one) => entryOf(app, origin, record(one)));
      window.__zxDesktop__?.setMsgBoxConversations(entries, origin);
    },
  };
}

import './device.css';
import { Loading, Message, type MessageCloser, type ShowDom } from 'component-kit';
import type { MsgBoxEntry } from '../../../globals';
import { wait } from '../../../shared/answers/wait';
import { Deferred } from '../../../shared/values/address';
import { list, number, type Rec, record, text } from '../../../shared/values/read';
import { isWhiteListDomain } from '../../trust';
import { type AppBridge, anyone, type Group, type Handler, organisation } from '../types';
import { datePicker } from './date-picker';
import { actionSheet, alert, confirm, prompt } from './dialogs';
import { wordsOf } from './words';

const KINDS = ['info', 'success', 'error', 'warning', 'none'] as const;
const DEFAULT_TAG = 'by_h5app';

/** Of all apps. Some stand until they are closed, and a new one then takes the oldest one's place. */
const MOST_SHOWN = 5;
const shown: MessageCloser[] = [];
/** Toasts appear one after the other, since one that isn't there yet can't be closed. */
let lastAppeared: Promise<unknown> = Promise.resolve();

/** Short notices. An app has one at a time that it can name. */
function toasts() {
  const named = new Map<string, MessageCloser>();
  /** Toasts that stay until the app closes them. */
  const endless = new Set<MessageCloser>();
  const display = (content: string, { key, icon, duration = 2 }: Rec, onGone: () => void): void => {
    const name = text(key);
    const kind = KINDS.find((one) => one === icon) ?? 'none';
    for (const close of [...named.values()]) close();
    if (shown.length >= MOST_SHOWN) shown.shift()?.();
    const close = Message[kind]({
      content,
      duration: number(duration),
      onClose() {
        if (name && named.get(name) === close) named.delete(name);
        endless.delete(close);
        if (shown.includes(close)) shown.splice(shown.indexOf(close), 1);
        onGone();
      },
    });
    shown.push(close);
    if (name) named.set(name, close);
    if (number(duration) <= 0) endless.add(close);
  };

  const show: Handler = (data) => {
    const { text: content, delay, ...toast } = record(data);
    const words = wordsOf(content);
    if (!words) return { _code: '1' };
    const gone = new Deferred();
    const appear = (): Promise<unknown> => {
      display(words, toast, () => gone.resolve());
      return wait();
    };
    setTimeout(() => {
      lastAppeared = lastAppeared.then(appear);
    }, number(delay) * 1000);
    return gone.promise;
  };
  const end = (): void => {
    named.clear();
    for (const close of [...endless]) close();
  };
  return { show, end };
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
  const { show: toast, end } = toasts();
  const layers: ShowDom[] = [];

  const showDeskNotify: Handler = (data) => {
    const { key, title, body, icon, params } = record(data);
    void window.__zxDesktop__?.sendNotify({
      tag: text(key) || DEFAULT_TAG,
      title: text(title) ?? '',
      body: text(body) ?? '',
      avatarUrl: text(icon),
      onClick: params ? reopen(app, params, '桌面通知') : () => {},
    });
  };

  const hideDeskNotify: Handler = (data) => {
    const tag = text(record(data).key);
    if (tag) window.__zxDesktop__?.killNotify(tag);
  };

  const updateMsgBox: Handler = (data, other) => {
    // A page that was opened by a link has no id. Only ours are believed when they name one.
    const claimed = isWhiteListDomain(other) ? text(other?.id) : '';
    const origin = app.id || claimed || '';
    const entries = list(record(data).msgs).map((one) => entryOf(app, origin, record(one)));
    window.__zxDesktop__?.setMsgBoxConversations(entries, origin);
  };

  return {
    destroy: anyone(end),
    alert: anyone(alert, { opens: 'dialog' }),
    confirm: anyone(confirm, { opens: 'dialog' }),
    prompt: anyone(prompt, { opens: 'dialog' }),
    toast: anyone(toast),
    actionSheet: anyone(actionSheet, { opens: 'dialog' }),
    showPreloader: anyone(() => void layers.push(Loading.show())),
    hidePreloader: anyone(() => layers.shift()?.remove()),
    datePicker: anyone(datePicker, { opens: 'dialog' }),

    // Only for the organisation's pages: these notices outlive the page, and look like a
    // colleague's news.
    showDeskNotify: organisation(showDeskNotify),
    hideDeskNotify: organisation(hideDeskNotify),
    updateMsgBox: organisation(updateMsgBox),
  };
}

import './toast.css';
import { classNames } from 'component-kit/class-names';
import type { ReactNode } from 'react';
import { getText } from '../../lang';
import { asset } from '../../page/public-path';
import { SvgIcon } from '../svg-icon';
import { NotificationBox, type NotificationControl } from './notification-box';

export { NoticeItem, type NoticeItemProps, type NoticeKey } from './notice-item';
export { type Notice, NotificationBox, type NotificationControl } from './notification-box';

export interface ToastOptions {
  /** A text, or an element with links. */
  content?: ReactNode;
  /** Seconds; without them the toast stays until it is closed or pushed out by newer ones. */
  duration?: number;
  /** Close with an animation. */
  animate?: boolean;
  /** Add a close button. */
  closable?: boolean;
}

/** Takes the toast off the screen. */
export type ToastCloser = () => void;

/** The image of everything that loads. */
export const loadingImage = asset('img/load.0e6e0f46.gif');

const ICONS = {
  info: <SvgIcon type="icon_info" />,
  success: <SvgIcon type="icon_succeed" />,
  error: <SvgIcon type="icon_error" />,
  warning: <SvgIcon type="icon_warning" />,
  loading: <img className="mn-icon-img" src={loadingImage} alt="" />,
};

declare global {
  /** The page's toasts: all modules show theirs in one place. */
  var _zxToasts: { box: NotificationControl; count: number } | undefined;
}

function show(kind: keyof typeof ICONS, options: ToastOptions): ToastCloser {
  const { content = '', duration, animate = false, closable = false } = options;
  globalThis._zxToasts ??= { box: NotificationBox.newInstance(), count: 0 };
  const toasts = globalThis._zxToasts;
  toasts.count += 1;
  const { box, count: key } = toasts;
  const close = () => (animate ? box.animateRemove(key) : box.removeNotice(key));
  const closeText = getText('button.close', '关闭');
  box.notice({
    key,
    duration,
    content: (
      <div
        className={classNames(
          'message-notice',
          `message-notice-${kind}`,
          closable && 'message-notice-closable',
        )}
      >
        {closable && (
          <button type="button" className="btn-close" aria-label={closeText} onClick={close}>
            <SvgIcon type="close" />
          </button>
        )}
        {ICONS[kind]}
        <div className="mn-content">{content}</div>
      </div>
    ),
  });
  return close;
}

/** Short notices at the top of the window. */
export const toast = {
  info: (options: ToastOptions): ToastCloser => show('info', options),
  success: (options: ToastOptions): ToastCloser => show('success', options),
  error: (options: ToastOptions): ToastCloser => show('error', options),
  warning: (options: ToastOptions): ToastCloser => show('warning', options),
  loading: (options: ToastOptions): ToastCloser => show('loading', options),
};

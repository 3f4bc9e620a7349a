import { Modal } from 'component-kit';
import { getText } from '../../../shared/lang';

declare global {
  interface Window {
    /** The open dialog of a failed re-login; there is one at most. */
    _tokenErrModal?: unknown;
    /** Hides the main frame's notice of a lost connection. */
    _hideErrorToast?: () => void;
  }
}

/** Tells that the login is lost; whatever the user answers, `recover` follows. */
export function showLoginLost(message: string, code: number, recover: () => void): void {
  if (window._tokenErrModal) return;
  const close = () => {
    window._tokenErrModal = undefined;
    recover();
  };
  window._tokenErrModal = Modal.error({
    title: getText('connection.lost.title', '网络连接出现问题，请重新登录。'),
    content: (
      <p>
        {getText('connection.lost.reason', '自动重登失败，异常信息：')}
        {message || getText('connection.lost.unknown', '未知异常')}({code})
      </p>
    ),
    btn: [{ type: 'primary', text: getText('button.yes', '确定') }],
    isUncalled: true,
    onClickKey: close,
  });
  window._hideErrorToast?.();
}

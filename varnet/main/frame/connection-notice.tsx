import { Loading } from 'component-kit';
import { observable, runInAction } from 'mobx';
import { observer } from 'mobx-react';
import { getText } from '../../shared/lang';

const DELAY_MS = 3000;

interface Trouble {
  detail: string;
  retry: () => void;
}

/** What the bar tells. There is one link, and so one bar. */
const shown = observable.box<Trouble | undefined>(undefined, { deep: false });

function detailOf(cause: string, code: string | undefined): string {
  const state = navigator.onLine
    ? getText('connection.online', '[网络正常]')
    : getText('connection.offline', '[网络断开]');
  const retrying = getText('connection.retrying', ' 自动重试中...');
  return `${cause}${state}${code ? `(${code})` : ''}${retrying}`;
}

/**
 * Tells that the link to the server is gone and that the client keeps trying. Trouble of a moment is
 * kept from the user; of longer trouble the notice tells the latest cause.
 */
export class ConnectionNotice {
  #latest: Trouble | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly retry: () => void) {}

  show(cause: string, code?: string): void {
    this.#latest = { detail: detailOf(cause, code), retry: this.retry };
    if (shown.get()) this.#tell();
    else this.#timer ??= setTimeout(() => this.#tell(), DELAY_MS);
  }

  hide(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#latest = undefined;
    this.#tell();
  }

  #tell(): void {
    runInAction(() => shown.set(this.#latest));
  }
}

/**
 * The notice's own place above the panels: a toast would lie on the name of the conversation. Where the
 * window's buttons leave a strip free, it stands there and moves nothing.
 */
export const ConnectionBar = observer(function ConnectionBar() {
  const trouble = shown.get();
  return (
    <div className="connection-bar" role="status">
      {trouble && (
        <div title={trouble.detail}>
          <Loading size="small" />
          {getText('connection.connecting', '连接中...')}
          <button
            type="button"
            className="panel-link-default"
            title={getText('connection.retryTip', 'Pellin自动重试中，点击手动重试')}
            onClick={trouble.retry}
          >
            {getText('connection.retry', '手动重连')}
          </button>
        </div>
      )}
    </div>
  );
});

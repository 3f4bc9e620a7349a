import { type IObservableValue, observable, runInAction } from 'mobx';
import { observer } from 'mobx-react';
import { useEffect } from 'react';
import { getText } from '../../shared/lang';
import { toast } from '../../shared/toast';

const DELAY_MS = 3000;

interface ContentProps {
  detail: IObservableValue<string>;
  retry: () => void;
  /** Closed, or pushed out by newer notices. */
  onGone: () => void;
}

const Content = observer(function Content({ detail, retry, onGone }: ContentProps) {
  useEffect(() => onGone, [onGone]);
  return (
    <span title={detail.get()}>
      {getText('connection.connecting', '连接中...')}&nbsp;
      <button
        type="button"
        className="panel-link-default"
        title={getText('connection.retryTip', 'Pellin自动重试中，点击手动重试')}
        onClick={retry}
      >
        {getText('connection.retry', '手动重连')}
      </button>
      &nbsp;
    </span>
  );
});

function detailOf(cause: string, code: string | undefined): string {
  const state = navigator.onLine
    ? getText('connection.online', '[网络正常]')
    : getText('connection.offline', '[网络断开]');
  const retrying = getText('connection.retrying', ' 自动重试中...');
  return `${cause}${state}${code ? `(${code})` : ''}${retrying}`;
}

/**
 * Tells that the link to the server is gone and that the client keeps trying. Trouble of a moment is
 * kept from the user; longer trouble brings one notice, however many causes it has.
 */
export class ConnectionNotice {
  /** The latest cause, in the notice's tooltip. */
  readonly #detail = observable.box('');
  #timer: ReturnType<typeof setTimeout> | undefined;
  #close: (() => void) | undefined;

  constructor(private readonly retry: () => void) {}

  show(cause: string, code?: string): void {
    runInAction(() => this.#detail.set(detailOf(cause, code)));
    if (!this.#close) this.#timer ??= setTimeout(() => this.#open(), DELAY_MS);
  }

  hide(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#close?.();
    this.#close = undefined;
  }

  #open(): void {
    this.#timer = undefined;
    const onGone = () => {
      if (this.#close === close) this.#close = undefined;
    };
    const content = <Content detail={this.#detail} retry={this.retry} onGone={onGone} />;
    const close = toast.loading({ animate: true, content });
    this.#close = close;
  }
}

import type { IObservableValue } from 'mobx';
import { observer } from 'mobx-react';
import { useEffect } from 'react';
import { getText } from '../../shared/lang';
import { type ToastCloser, toast } from '../../shared/toast';

export interface ConnectionNoticeProps {
  detail: IObservableValue<string>;
  retry: () => void;
  /** Closed, or pushed out by newer notices. */
  onGone: () => void;
}

const Notice = observer(function Notice({ detail, retry, onGone }: ConnectionNoticeProps) {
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

/** Tells that the link to the server is gone and that the client keeps trying. */
export const showConnectionNotice = (props: ConnectionNoticeProps): ToastCloser =>
  toast.loading({ animate: true, content: <Notice {...props} /> });

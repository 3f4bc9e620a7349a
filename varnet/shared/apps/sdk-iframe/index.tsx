import './sdk-iframe.css';
import { Loading } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { useStable } from 'component-kit/use-stable';
import {
  type Ref,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { getText } from '../../lang';
import { pageParams } from '../../values/address';
import { record, text } from '../../values/read';
import { ToolButton } from '../../widgets/tool-button';
import { leaveApp } from '../leave-app';
import { SdkIframeCore } from './core';
import type { AppOptions } from './run-app';

export interface SdkIframeHandle {
  /** Loads the app anew, if it agrees. */
  onRefresh(): void;
  /** Goes on when the app has agreed to go: there may be something unsaved in it. */
  leave(goOn: () => void): void;
  showPreloader(data?: unknown): void;
  hidePreloader(): void;
}

export interface SdkIframeProps extends Partial<AppOptions> {
  title?: string;
  /** Without it there is no app. */
  visible?: boolean;
  /** Keeps the app loaded, out of sight. */
  hide?: boolean;
  /** The user has opened the app, or come back to it: it has the keys from then on. */
  isInFront?: boolean;
  hideHead?: boolean;
  /** What is said while the app loads. */
  tip?: string;
  /** Shows that the app is loading until it has started. */
  loading?: boolean;
  onClose?: () => void;
  /** Asks the app to go, and again with each new number. */
  leaving?: number;
  /** It has agreed, and shows nothing any more. */
  onGone?: () => void;
  ref?: Ref<SdkIframeHandle>;
}

function onDocumentChange(listener: () => void): () => void {
  document.addEventListener('visibilitychange', listener);
  return () => document.removeEventListener('visibilitychange', listener);
}

/** A page that is shown inside another client has that client's head. */
const HAS_OWN_HEAD = pageParams.show !== 'Borv';

function Frame(props: SdkIframeProps) {
  const { id = '', url = '', title = '', hide = false, hideHead, tip, loading, onClose } = props;
  const { api, timeout, heartbeat, isListed, bringUp, isInFront = false, ref } = props;
  const { leaving } = props;
  const section = useRef<HTMLElement>(null);
  const [refreshes, setRefreshes] = useState(0);
  const [isInited, setInited] = useState(false);
  const [busy, setBusy] = useState({ isShown: loading === true, tip: tip || 'Loading...' });
  const isPageHidden = useSyncExternalStore(onDocumentChange, () => document.hidden);

  const hidePreloader = () => setBusy((before) => ({ ...before, isShown: false }));
  const showPreloader = (data?: unknown) =>
    setBusy({ isShown: true, tip: text(record(data).tip) || tip || 'Loading...' });
  const leave = (goOn: () => void) => leaveApp(section.current, goOn);
  const onRefresh = () => leave(() => setRefreshes((count) => count + 1));
  useImperativeHandle(ref, () => ({ onRefresh, leave, showPreloader, hidePreloader }));
  const onGone = useStable(() => props.onGone?.());
  useEffect(() => {
    if (leaving) leaveApp(section.current, onGone);
  }, [leaving, onGone]);

  return (
    <section
      ref={section}
      className={classNames('skd-iframe-box', hide && 'ifr-hide')}
      inert={hide}
    >
      {!hideHead && HAS_OWN_HEAD && (
        <header className="column-head sdk-head">
          {isInited && (
            <ToolButton
              icon="refresh_normal"
              title={getText('h5app.refresh', '刷新')}
              onClick={onRefresh}
            />
          )}
          <h2 className="one-line">{title}</h2>
          <ToolButton icon="close" title={getText('button.close', '关闭')} onClick={onClose} />
        </header>
      )}
      {/* An indicator out of sight would be drawn all the same. */}
      <Loading wrapperClassName="sdk-loading" visible={busy.isShown && !hide} tip={busy.tip}>
        <SdkIframeCore
          key={`${url}_${refreshes}`}
          id={id}
          url={url}
          api={api}
          timeout={timeout}
          heartbeat={heartbeat}
          isListed={isListed}
          bringUp={bringUp}
          isHidden={isPageHidden || hide}
          isInFront={isInFront}
          own={{
            'biz.navigation.close': () => onClose?.(),
            'biz.navigation.reload': onRefresh,
            'device.notification.showPreloader': showPreloader,
            'device.notification.hidePreloader': hidePreloader,
          }}
          onAppInited={() => {
            setInited(true);
            if (loading) hidePreloader();
          }}
          onErrorChange={(reason) => {
            if (reason) hidePreloader();
          }}
        />
      </Loading>
    </section>
  );
}

/** Shows one web app, with a head of its own if nobody else has one for it. */
export function SdkIframe({ visible = false, ...props }: SdkIframeProps) {
  return visible && <Frame {...props} />;
}

import './side-iframe.css';
import { classNames } from 'component-kit/class-names';
import { holdEsc } from 'component-kit/esc';
import { useFocusInside } from 'component-kit/focus';
import { useStable } from 'component-kit/use-stable';
import { useEffect, useRef, useState } from 'react';
import { SdkIframe, type SdkIframeHandle, type SdkIframeProps } from '../../shared/apps/sdk-iframe';
import { SizeBar } from './size-bar';

export interface SideIframeProps extends Pick<SdkIframeProps, 'url' | 'api' | 'onClose'> {
  /** False ends the app. */
  visible?: boolean;
  /** Keeps the app running, out of sight. */
  hide?: boolean;
}

/** A web app over the right part of the page, beside the conversation from which it was opened. */
export function SideIframe({
  visible = false,
  hide = false,
  url = '',
  api,
  onClose,
}: SideIframeProps) {
  const [size, setSize] = useState('Auto');
  const [isDragging, setDragging] = useState(false);
  const panel = useRef<HTMLDivElement>(null);
  // The panel itself, which Esc closes: the app has the keys once the user has clicked into it.
  useFocusInside(panel, visible && !hide);
  const app = useRef<SdkIframeHandle>(null);
  const close = useStable(() => {
    if (!isDragging) app.current?.leave(() => onClose?.());
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new app comes before what was opened since
  useEffect(() => {
    if (visible && !hide) return holdEsc(close, 'SideIframe');
  }, [visible, hide, url, close]);

  if (!visible) return null;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: catches every click beside the panel
    // biome-ignore lint/a11y/useKeyWithClickEvents: Esc does the same
    <div className="side-iframe" ref={panel} tabIndex={-1} hidden={hide} onClick={close}>
      <SizeBar size={size} setSize={setSize} isDragging={isDragging} setDragging={setDragging} />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: keeps the clicks inside the panel */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the keys are the app's */}
      <div
        className={classNames(
          `side-iframe-box side-iframe-box-size-${size.toLowerCase()}`,
          isDragging && 'size-btns-draging',
        )}
        onClick={(event) => event.stopPropagation()}
      >
        <SdkIframe
          ref={app}
          key={url}
          url={url}
          api={api}
          onClose={onClose}
          hide={hide}
          visible
          hideHead
        />
      </div>
    </div>
  );
}

import './drawer.css';
import { classNames } from 'component-kit/class-names';
import { holdEsc } from 'component-kit/esc';
import { keepTabInside, useFocusInside } from 'component-kit/focus';
import { front } from 'component-kit/front';
import { onPageEvent } from 'component-kit/outside';
import { useStable } from 'component-kit/use-stable';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { getText } from '../../shared/lang';
import { ToolButton } from '../../shared/widgets/tool-button';

const SLIDE_MS = 300;

interface DrawerProps {
  /** The drawer's name in the list of what Esc closes. */
  name: string;
  title: string;
  className: string;
  /** It has slid out of the window. */
  onClosed(): void;
  children: ReactNode;
}

/** Slides in at the window's right edge, and out at Esc and at a press anywhere else. */
export function Drawer({ name, title, className, onClosed, children }: DrawerProps) {
  const box = useRef<HTMLElement>(null);
  const [isOpen, setOpen] = useState(true);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const close = useStable(() => {
    if (timer.current) return;
    setOpen(false);
    timer.current = setTimeout(onClosed, SLIDE_MS);
  });
  useFocusInside(box, isOpen);

  useEffect(() => {
    const stops = [
      holdEsc(close, name),
      onPageEvent('mousedown', (event) => {
        const [target] = event.composedPath();
        if (!(target instanceof Element) || box.current?.contains(target)) return;
        // A press in a dialog opened from here doesn't count: that lies above the drawer, or
        // outside of `#app-main`.
        const isBehind = box.current !== null && front.isFree(box.current);
        if (isBehind && target.closest('#app-main')) close();
      }),
    ];
    return () => {
      for (const stop of stops) stop();
      clearTimeout(timer.current);
    };
  }, [close, name]);

  return (
    <aside
      ref={box}
      className={classNames('chat-drawer', className, `${className}-${isOpen ? 'open' : 'close'}`)}
      aria-label={title}
      tabIndex={-1}
      onKeyDown={keepTabInside}
    >
      {children}
      <ToolButton
        icon="close"
        className="chat-drawer-close"
        title={getText('button.close', '关闭')}
        onClick={close}
      />
    </aside>
  );
}

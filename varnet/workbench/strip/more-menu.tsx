import { holdEsc } from 'component-kit/esc';
import { useFocusInside } from 'component-kit/focus';
import { useStable } from 'component-kit/use-stable';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { lastInputWasKey } from '../../shared/widgets/last-input';

interface MoreMenuProps {
  /** What opens it, for the pointer and for keys. */
  trigger: ReactNode;
  className?: string;
  title: string;
  /** Milliseconds that the pointer may be away. */
  patience?: number;
  /** Draws the entries, which can close the menu, or keep it open until they do. */
  children(close: () => void, keep: () => void): ReactNode;
}

/** What doesn't fit into a strip. It opens under the pointer. */
export function MoreMenu({ trigger, className, title, patience = 0, children }: MoreMenuProps) {
  const [isOpen, setOpen] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isKept = useRef(false);
  const stay = () => clearTimeout(timer.current);
  const keep = () => {
    isKept.current = true;
  };
  /** The menu takes the focus only when it was called: the pointer may just be passing. */
  const [isCalled, call] = useState(false);
  const menu = useRef<HTMLDivElement>(null);
  useFocusInside(menu, isOpen && isCalled, lastInputWasKey() ? '[role=menuitem]' : undefined);
  const close = () => {
    isKept.current = false;
    stay();
    setOpen(false);
    call(false);
  };
  const leave = useStable(close);
  useEffect(() => () => clearTimeout(timer.current), []);
  useEffect(() => {
    if (isOpen) return holdEsc(leave, 'WorkbenchMore');
  }, [isOpen, leave]);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the button inside does the same for keys
    <span
      className="workbench-more"
      onMouseEnter={() => {
        stay();
        setOpen(true);
      }}
      onMouseLeave={() => {
        stay();
        if (!isKept.current) timer.current = setTimeout(close, patience);
      }}
    >
      <button
        type="button"
        className={className}
        title={title}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => {
          setOpen(true);
          call(true);
        }}
      >
        {trigger}
      </button>
      {isOpen && (
        <div ref={menu} className="workbench-menu" role="menu" tabIndex={-1}>
          {children(close, keep)}
        </div>
      )}
    </span>
  );
}

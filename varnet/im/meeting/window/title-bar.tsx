/*
 * Draws the head of the meeting window: the text from `elapsed`, which is also the drag handle,
 * and the buttons that minimize and close. The close button and Esc share one path, which asks
 * through `askToLeave` and calls `onClose` only from the callback given to it. Esc is held from
 * mounting until that callback runs or the bar unmounts.
 */
import { holdEsc } from 'component-kit/esc';
import { useStable } from 'component-kit/use-stable';
import { observer } from 'mobx-react';
import { type RefObject, useEffect, useRef } from 'react';
import { getText } from '../../../shared/lang';
import { Draggable } from '../../../shared/widgets/draggable';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { elapsed } from './elapsed';
import { askToLeave } from './leave';

/** Lets the user move the area by what gets the ref. */
export function useHandle<Handle extends HTMLElement>(area: RefObject<HTMLElement | null>) {
  const handle = useRef<Handle>(null);
  useEffect(() => {
    if (!handle.current || !area.current) return;
    const draggable = new Draggable(handle.current, area.current);
    return () => draggable.destroy();
  }, [area]);
  return handle;
}

interface TitleBarProps {
  /** The window that the bar belongs to. */
  area: RefObject<HTMLElement | null>;
  onMinimized(isMinimized: boolean): void;
  onClose(): void;
}

export const ConferenceTitleBar = observer(function ConferenceTitleBar(props: TitleBarProps) {
  const { area, onMinimized, onClose } = props;
  const { text, className } = elapsed();
  const handle = useHandle<HTMLHeadingElement>(area);
  const releaseEsc = useRef<() => void>(undefined);
  const close = useStable(() => {
    void askToLeave(() => {
      // Esc is let go before `onClose`, so the hold ends even if the owner keeps the bar mounted
      // for a while. The effect's cleanup calls the same function again on unmounting, so it has
      // to bear a second call.
      releaseEsc.current?.();
      onClose();
    });
  });
  useEffect(() => {
    const release = holdEsc(close, 'ConferenceWin');
    releaseEsc.current = release;
    return release;
  }, [close]);
  return (
    <header className="pcwb-title-bar">
      <h3 ref={handle} className={className}>
        {text}
      </h3>
      <ToolButton
        icon="iconzuixiaohua"
        title={getText('conference.minimize', '最小化')}
        onClick={() => onMinimized(true)}
      />
      <ToolButton icon="iconguanbi1" title={getText('button.close', '关闭')} onClick={close} />
    </header>
  );
});

import { type ReactNode, useEffect, useRef, useState, type WheelEventHandler } from 'react';
import { classNames } from '../../util/class-names';
import { ShowDom } from '../super-dom';
import { TooltipContent } from './content';
import type { TipPlacement } from './position';

interface TooltipHookProps {
  title?: ReactNode;
  placement?: TipPlacement;
  children?: ReactNode;
}

export interface TooltipProps extends TooltipHookProps {
  /** False shows the children alone. */
  visible?: boolean;
}

/** Opens and closes one tip. The pointer may travel from the anchor to the tip and back meanwhile. */
class Tip {
  readonly #closeDelay: number;
  #host?: ShowDom;
  #timer?: ReturnType<typeof setTimeout>;

  constructor(closeDelay: number) {
    this.#closeDelay = closeDelay;
  }

  enter(title: ReactNode, placement: string, anchor: Element): void {
    this.#stay();
    if (this.#host) return;
    this.#host = new ShowDom();
    this.#host.init(
      <TooltipContent
        title={title}
        placement={placement}
        anchor={anchor}
        onPointerOver={() => this.#stay()}
        onPointerLeave={() => this.leave()}
      />,
    );
  }

  #stay(): void {
    clearTimeout(this.#timer);
  }

  leave(): void {
    this.#stay();
    this.#timer = setTimeout(() => this.close(), this.#closeDelay);
  }

  close(): void {
    this.#stay();
    this.#host?.remove();
    this.#host = undefined;
  }
}

interface AnchorProps extends TooltipHookProps {
  closeDelay: number;
  onWheel?: 'close';
}

function Anchor({ title = '', placement = 'topLeft', children, closeDelay, onWheel }: AnchorProps) {
  const anchor = useRef<HTMLDivElement>(null);
  const [tip] = useState(() => new Tip(closeDelay));
  useEffect(() => () => tip.close(), [tip]);
  const enter = () => anchor.current && tip.enter(title, placement, anchor.current);
  const close: WheelEventHandler | undefined = onWheel && (() => tip.close());
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only watches over its content
    <div
      ref={anchor}
      className={classNames('tooltip', placement)}
      onPointerOver={enter}
      onPointerLeave={() => tip.leave()}
      onFocus={(event) => event.target.matches(':focus-visible') && enter()}
      onBlur={() => tip.leave()}
      onWheel={close}
    >
      {children}
    </div>
  );
}

/** A tip that goes soon after the pointer, and at once when the wheel turns. */
export function Tooltip({ visible = true, ...props }: TooltipProps) {
  return visible ? <Anchor {...props} closeDelay={100} onWheel="close" /> : props.children;
}

/** A tip that stays for a second after the pointer has left. */
export function TooltipHook(props: TooltipHookProps) {
  return <Anchor {...props} closeDelay={1000} />;
}

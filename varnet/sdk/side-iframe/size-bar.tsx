/*
 * Shows the buttons that set the panel's width, in a bar that can be dragged elsewhere. The parent
 * owns the chosen size and the drag flag. Pressing the bar starts a timer; when it runs out, the
 * flag is raised in the parent, comes back as a prop, and only then are the document's mouse
 * events followed. The place goes into the component's state for drawing and into a module
 * variable for panels mounted later.
 */
import { classNames } from 'component-kit/class-names';
import { type CSSProperties, type MouseEvent, useEffect, useRef, useState } from 'react';
import { getText } from '../../shared/lang';
import { PanelTooltip } from '../../shared/widgets/panel-tooltip';
import { SvgIcon } from '../../shared/widgets/svg-icon';

const SIZES = ['Auto', '60', '50', '40', '30'];
const LONG_PRESS_MS = 2000;

/**
 * Distances in pixels from the right and bottom edges, so they grow as the bar goes left or up.
 */
interface Place {
  right: number;
  bottom: number;
}

/** Where the user has put the bar: every panel of this page has it there. */
let remembered: Place | undefined;

interface SizeBarProps {
  size: string;
  setSize(size: string): void;
  isDragging: boolean;
  setDragging(isDragging: boolean): void;
}

function Tip({ size }: { size: string }) {
  const width =
    size === 'Auto'
      ? getText('h5app.widthAuto', '默认自适应模式')
      : getText('h5app.widthPart', '主界面宽度的$0%', [size]);
  return (
    <>
      {getText('h5app.width', '调整内容宽度为')}
      {width}
      <br />
      {getText('h5app.widthDrag', '长按2秒可拖动按钮到其他位置')}
    </>
  );
}

/**
 * Drops the unit and any fraction; a length without a number, such as `auto`, counts as 0.
 */
const pixels = (length: string): number => Number.parseInt(length, 10) || 0;

/** Drags the bar once it has been held long enough; a shorter press is a click. */
function useDrag({ isDragging, setDragging }: Pick<SizeBarProps, 'isDragging' | 'setDragging'>) {
  // Read at mounting only: a bar that is already shown doesn't follow another one.
  const [place, setPlace] = useState(remembered);
  const press = useRef<ReturnType<typeof setTimeout>>(undefined);
  const from = useRef<Place & { x: number; y: number }>(undefined);

  // Without this, a panel closed during the press would still start a drag.
  useEffect(() => () => clearTimeout(press.current), []);
  useEffect(() => {
    if (!isDragging) return;
    const move = ({ pageX, pageY }: globalThis.MouseEvent): void => {
      if (!from.current) return;
      // Counted from the start of the press, not from the last move: right 25, pressed at 500 and
      // now at 400, gives 125.
      const { right, bottom, x, y } = from.current;
      remembered = {
        right: Math.max(0, right + x - pageX),
        bottom: Math.max(0, bottom + y - pageY),
      };
      setPlace(remembered);
    };
    const drop = (event: globalThis.MouseEvent): void => {
      event.stopPropagation();
      // The listeners stay until the flag falls, so this is what stops the bar at once.
      from.current = undefined;
      // The click that follows belongs to the drag, too.
      setTimeout(() => setDragging(false));
    };
    document.addEventListener('mousemove', move);
    document.addEventListener('mouseup', drop, true);
    return () => {
      document.removeEventListener('mousemove', move);
      document.removeEventListener('mouseup', drop, true);
    };
  }, [isDragging, setDragging]);

  return {
    place,
    cancel: () => clearTimeout(press.current),
    // The bar and the pointer's place are taken out now, since React resets `currentTarget` before
    // the timer runs.
    start({ currentTarget: bar, pageX: x, pageY: y }: MouseEvent<HTMLElement>): void {
      clearTimeout(press.current);
      press.current = setTimeout(() => {
        // The computed style also gives a place when the user hasn't chosen one.
        const { right, bottom } = getComputedStyle(bar);
        from.current = { x, y, right: pixels(right), bottom: pixels(bottom) };
        setDragging(true);
      }, LONG_PRESS_MS);
    },
  };
}

/** The widths that the panel can have. */
export function SizeBar({ size, setSize, isDragging, setDragging }: SizeBarProps) {
  const { place, cancel, start } = useDrag({ isDragging, setDragging });
  const style =
    place && ({ '--right': `${place.right}px`, '--bottom': `${place.bottom}px` } as CSSProperties);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only the pointer drags it
    // biome-ignore lint/a11y/useKeyWithClickEvents: keeps clicks beside the buttons from closing the panel
    <div
      className={classNames('iframe-size-btns', isDragging && 'sbds-drag')}
      style={style}
      onMouseDown={start}
      onMouseUp={cancel}
      onClick={(event) => {
        // The overlay around the bar closes the panel on a click.
        event.stopPropagation();
        cancel();
      }}
    >
      {SIZES.map((one) => (
        <PanelTooltip key={one} title={<Tip size={one} />} placement="top">
          <button
            type="button"
            className={classNames(one === size && 'active')}
            aria-label={one === 'Auto' ? one : `${one}%`}
            aria-pressed={one === size}
            onClick={() => {
              // The click that ends a drag still finds the flag raised and leaves the width alone.
              if (!isDragging) setSize(one);
            }}
          >
            <SvgIcon type="icn_restore" /> <span>{one === 'Auto' ? one : `${one}%`}</span>
          </button>
        </PanelTooltip>
      ))}
    </div>
  );
}

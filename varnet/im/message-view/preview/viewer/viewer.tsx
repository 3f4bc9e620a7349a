/*
 * Shows one picture over the page and handles its buttons and keys. What is drawn is the newest
 * picture that finished loading, so after a turn the old one stays under a spinner until the next
 * is ready. PictureBox is keyed by the address, so place and size start anew with another address.
 * Buttons and arrow keys both go through onTurn, which decides whether a turn is allowed.
 */
import { useFocusInside } from 'component-kit/focus';
import { useEffect, useRef, useState } from 'react';
import { getText } from '../../../../shared/lang';
import { SvgIcon } from '../../../../shared/widgets/svg-icon';
import { ToolButton } from '../../../../shared/widgets/tool-button';
import type { PictureView } from '../controller';
import type { Direction } from '../older-pictures';
import { PictureTools, TurnButton } from './buttons';
import { PictureBox } from './picture-box';
import { useLoaded } from './use-loaded';

interface ViewerProps {
  view: PictureView;
  turn(direction: Direction): void;
  close(): void;
}

const TURN_MS = 150;
const QUARTER = 90;

const TURNS: Record<string, Direction | undefined> = {
  ArrowLeft: 'up',
  ArrowUp: 'up',
  ArrowRight: 'down',
  ArrowDown: 'down',
};

/** The viewer takes all keys: the page behind it hears none. */
function useKeys(onKey: (key: string) => void): void {
  // Has no dependency list, so the listener is replaced after each render and calls the onKey that
  // knows the current view.
  useEffect(() => {
    const listener = (event: KeyboardEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      onKey(event.key);
    };
    // Listens in the capture phase, before the key gets down to the elements of the page; a
    // listener in the bubbling phase would come too late to hold it back.
    window.addEventListener('keydown', listener, true);
    return () => window.removeEventListener('keydown', listener, true);
  });
}

/** One picture over the whole page. */
export function Viewer({ view, turn, close }: ViewerProps) {
  const { url, status, isMultiple, isFirstImg, isLastImg } = view;
  const { shown, isLoading } = useLoaded(url);
  const natural = shown?.natural;
  const [turned, setTurned] = useState({ url, angle: 0 });
  const [isDragged, setDragged] = useState(false);
  const lastTurn = useRef(0);
  /**
   * The picture that was shown when the user turned the page: it stays while older ones are being
   * searched.
   */
  const [left, leave] = useState<PictureView>();
  // The last test compares objects, not values. A turn remembers the view it left, and any update
  // from outside makes a new object, which ends this wait even if its values are the same.
  const isBusy = isLoading || status === 'loading' || left === view;
  // An angle counts only for the address it was made with: after A is turned to 90, B is shown at
  // 0. Back at A it is 90 again, unless another picture was rotated meanwhile.
  const angle = turned.url === shown?.url ? turned.angle : 0;

  const onTurn = (direction: Direction) => {
    const isAtEnd = direction === 'up' ? isFirstImg : isLastImg;
    // Holding an arrow key repeats it quickly. After a turn at 1000 ms one at 1100 is dropped, and
    // one at 1150 may pass.
    if (!isMultiple || isBusy || isAtEnd || Date.now() - lastTurn.current < TURN_MS) return;
    lastTurn.current = Date.now();
    leave(view);
    turn(direction);
  };
  useKeys((key) => {
    const direction = TURNS[key];
    if (key === 'Escape') close();
    else if (direction) onTurn(direction);
  });

  const box = useRef<HTMLDivElement>(null);
  useFocusInside(box, true);

  return (
    <div
      ref={box}
      tabIndex={-1}
      className="pic-preview"
      role="dialog"
      aria-modal
      title={getText('picPreview.esc', 'ESC 退出图片预览')}
    >
      {natural ? (
        <PictureBox
          key={shown.url}
          url={shown.url}
          natural={natural}
          angle={angle}
          onDrag={setDragged}
        />
      ) : (
        <div className="pic-place">
          <SvgIcon type={isBusy ? 'picture' : 'picture-gone'} />
          {!isBusy && <p>{getText('messagePageBody.error.imgDelete', '图片过期或已被清理')}</p>}
        </div>
      )}
      {isBusy && <i className="pic-spinner" />}
      {isMultiple && <TurnButton direction="up" isAtEnd={isFirstImg} onTurn={onTurn} />}
      {isMultiple && <TurnButton direction="down" isAtEnd={isLastImg} onTurn={onTurn} />}
      {natural && !isDragged && (
        <PictureTools
          url={shown.url}
          rotate={() => setTurned({ url: shown.url, angle: angle + QUARTER })}
        />
      )}
      <ToolButton
        icon="close"
        className="pic-close"
        title={getText('picPreview.close', '关闭图片查看器')}
        onClick={close}
      />
    </div>
  );
}

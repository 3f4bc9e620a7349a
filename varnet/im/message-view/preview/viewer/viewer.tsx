import { classNames } from 'component-kit/class-names';
import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { imgError } from '../../../../shared/app-config/constants';
import { getText } from '../../../../shared/lang';
import { preventRepeatClick, scalingImage } from '../../../../shared/shared-utils';
import type { Size } from '../../../../shared/shared-utils/images';
import { SvgIcon } from '../../../../shared/svg-icon';
import type { PictureView } from '../controller';
import type { Direction } from '../older-pictures';
import { type Box, centred, moved, zoomed } from './box';
import { useLoaded } from './use-loaded';

interface ViewerProps {
  view: PictureView;
  turn(direction: Direction): void;
  close(): void;
}

const TURN_MS = 150;
const EDGE = 20;
const QUARTER = 90;
const PLACE: Size = { width: 140, height: 100 };

const TURNS: Record<string, Direction | undefined> = {
  ArrowLeft: 'up',
  ArrowUp: 'up',
  ArrowRight: 'down',
  ArrowDown: 'down',
};

const pageSize = (): Size => ({ width: innerWidth, height: innerHeight });

function fitted({ width, height }: Size): Box {
  const page = pageSize();
  return centred(scalingImage(width, height, page.width - EDGE, page.height - EDGE), page);
}

interface TurnButtonProps {
  direction: Direction;
  isAtEnd: boolean;
  onTurn(direction: Direction): void;
}

function TurnButton({ direction, isAtEnd, onTurn }: TurnButtonProps) {
  const titles = {
    up: isAtEnd
      ? getText('picPreview.first', '已经是第一张了')
      : getText('picPreview.previous', '上一张'),
    down: isAtEnd
      ? getText('picPreview.last', '已经是最后一张了')
      : getText('picPreview.next', '下一张'),
  };
  return (
    <button
      type="button"
      className={`pic-turn ${direction}`}
      title={titles[direction]}
      aria-disabled={isAtEnd}
      onClick={() => onTurn(direction)}
    >
      <SvgIcon type="iconfanye" />
    </button>
  );
}

/** One picture over the whole page: it can be moved, enlarged and turned. */
export function Viewer({ view, turn, close }: ViewerProps) {
  const { url, status, isMultiple, isFirstImg, isLastImg } = view;
  const { shown, isLoading } = useLoaded(url);
  const natural = shown?.natural;
  const [box, setBox] = useState<Box>(() => centred(PLACE, pageSize()));
  const [angle, setAngle] = useState(0);
  const [isDragged, setDragged] = useState(false);
  const overlay = useRef<HTMLDivElement>(null);
  const lastTurn = useRef(0);
  const isBusy = isLoading || status === 'loading';
  const isBroken = !isBusy && !natural;

  useEffect(() => {
    setBox(natural ? fitted(natural) : centred(PLACE, pageSize()));
    setAngle(0);
  }, [natural]);

  const onTurn = (direction: Direction) => {
    const isAtEnd = direction === 'up' ? isFirstImg : isLastImg;
    if (!isMultiple || isBusy || isAtEnd || Date.now() - lastTurn.current < TURN_MS) return;
    lastTurn.current = Date.now();
    turn(direction);
  };

  // The page behind hears no key, and doesn't scroll.
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      const direction = TURNS[event.key];
      if (event.key === 'Escape') close();
      else if (direction) onTurn(direction);
    };
    const onWheel = (event: WheelEvent) => {
      event.preventDefault();
      const isOver = event.target instanceof Element && event.target.closest('.pic-box');
      if (!isOver || !natural) return;
      const point = { x: event.clientX, y: event.clientY };
      setBox((now) => zoomed(now, event.deltaY < 0, point, natural.width));
    };
    const layer = overlay.current;
    window.addEventListener('keydown', onKey, true);
    layer?.addEventListener('wheel', onWheel, { passive: false });
    return () => {
      window.removeEventListener('keydown', onKey, true);
      layer?.removeEventListener('wheel', onWheel);
    };
  });

  const startDrag = (event: PointerEvent) => {
    event.preventDefault();
    event.currentTarget.setPointerCapture(event.pointerId);
    setDragged(true);
  };
  const drag = ({ movementX: x, movementY: y }: PointerEvent) => {
    if (isDragged) setBox((now) => moved(now, { x, y }, pageSize()));
  };
  const endDrag = () => setDragged(false);

  const shownUrl = natural ? shown.url : imgError;
  return (
    <div
      className="pic-preview"
      ref={overlay}
      role="dialog"
      aria-modal
      title={getText('picPreview.esc', 'ESC 退出图片预览')}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: moves with the pointer; the keys turn pages */}
      <div
        className={classNames('pic-box', !natural && 'is-place')}
        style={box}
        onPointerDown={startDrag}
        onPointerMove={drag}
        onPointerUp={endDrag}
        onContextMenu={endDrag}
      >
        {natural && (
          <img src={shownUrl} alt="" draggable={false} style={{ rotate: `${angle}deg` }} />
        )}
        {!natural && <SvgIcon type={isBroken ? 'picture-gone' : 'picture'} />}
        {isBroken && <p>{getText('messagePageBody.error.imgDelete', '图片过期或已被清理')}</p>}
      </div>
      {isBusy && <i className="pic-spinner" />}
      {isMultiple && <TurnButton direction="up" isAtEnd={isFirstImg} onTurn={onTurn} />}
      {isMultiple && <TurnButton direction="down" isAtEnd={isLastImg} onTurn={onTurn} />}
      {natural && !isDragged && (
        <div className="pic-tools">
          <a
            className="tool"
            href={shown.url}
            download=""
            target="_blank"
            rel="noreferrer"
            title={getText('picPreview.save', '保存')}
            onClick={preventRepeatClick}
          >
            <SvgIcon type="download" />
          </a>
          <button
            type="button"
            className="tool"
            title={getText('picPreview.rotate', '旋转')}
            onClick={() => setAngle((now) => now + QUARTER)}
          >
            <SvgIcon type="rotate" />
          </button>
        </div>
      )}
      <button
        type="button"
        className="tool pic-close"
        title={getText('picPreview.close', '关闭图片查看器')}
        onClick={close}
      >
        <SvgIcon type="close" />
      </button>
    </div>
  );
}

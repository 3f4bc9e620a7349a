import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { scalingImage } from '../../../../shared/shared-utils';
import type { Size } from '../../../../shared/shared-utils/images';
import { centred, moved, zoomed } from './box';

interface PictureBoxProps {
  url: string;
  natural: Size;
  /** Degrees. */
  angle: number;
  /** While the picture is moved nothing lies over it. */
  onDrag(isDragged: boolean): void;
}

const EDGE = 20;

const pageSize = (): Size => ({ width: innerWidth, height: innerHeight });

function fitted({ width, height }: Size) {
  const page = pageSize();
  return centred(scalingImage(width, height, page.width - EDGE, page.height - EDGE), page);
}

/** A picture that the pointer moves and the wheel enlarges. It begins in the middle, as large as fits. */
export function PictureBox({ url, natural, angle, onDrag }: PictureBoxProps) {
  const [box, setBox] = useState(() => fitted(natural));
  const element = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const onWheel = (event: WheelEvent) => {
      event.preventDefault();
      const point = { x: event.clientX, y: event.clientY };
      setBox((now) => zoomed(now, event.deltaY < 0, point, natural.width));
    };
    // Only such a listener can keep the page from scrolling.
    const picture = element.current;
    picture?.addEventListener('wheel', onWheel, { passive: false });
    return () => picture?.removeEventListener('wheel', onWheel);
  }, [natural]);

  const start = (event: PointerEvent) => {
    event.preventDefault();
    event.currentTarget.setPointerCapture(event.pointerId);
    onDrag(true);
  };
  const move = ({ currentTarget, pointerId, movementX: x, movementY: y }: PointerEvent) => {
    if (!currentTarget.hasPointerCapture(pointerId)) return;
    setBox((now) => moved(now, { x, y }, pageSize()));
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: there is nothing in it that keys could do
    <div
      ref={element}
      className="pic-box"
      style={box}
      onPointerDown={start}
      onPointerMove={move}
      onLostPointerCapture={() => onDrag(false)}
      onContextMenu={() => onDrag(false)}
    >
      <img src={url} alt="" draggable={false} style={{ rotate: `${angle}deg` }} />
    </div>
  );
}

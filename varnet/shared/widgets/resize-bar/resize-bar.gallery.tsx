/*
 * Shows two things to drag: a box whose right edge `resizeBar` moves between widths of 150 and
 * 260, and one handed to a `Draggable`. The first has to report the pointer's moves and its
 * leaving itself, and passes its options with each move because all users share the one
 * `resizeBar`.
 */
import { useEffect, useRef } from 'react';
import type { Specimen, SpecimenProps } from '../../../../gallery/entry';
import { Draggable } from '../draggable';
import { resizeBar } from './index';

function Show({ words }: SpecimenProps) {
  const area = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!area.current) return;
    // The element exists only once React has drawn it, hence the effect.
    const draggable = new Draggable(area.current);
    return () => draggable.destroy();
  }, []);
  return (
    <>
      <div
        className="resizable"
        role="none"
        style={{ width: 200, padding: 16, background: 'var(--selected)' }}
        onPointerMove={(event) =>
          resizeBar.hoverResizeBar(event, { dir: 0, area: 1, min: 150, max: 260 })
        }
        onPointerLeave={() => resizeBar.leaveResizeBar()}
      >
        {words('拖动右边缘', 'Drag the right edge')}
      </div>
      <div style={{ height: 48 }}>
        <div
          ref={area}
          className="draggable"
          style={{ position: 'absolute', padding: 16, background: 'var(--own)', cursor: 'move' }}
        >
          {words('拖动我', 'Drag me')}
        </div>
      </div>
    </>
  );
}

export default { title: ['调整与拖动', 'Resize and drag'], Show } satisfies Specimen;

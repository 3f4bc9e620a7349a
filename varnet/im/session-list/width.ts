/*
 * Gives the list its stored width and passes pointer events on to the resize bar, which gets a
 * callback to store a new one.
 */
import { clamp } from 'lodash-es';
import { useState } from 'react';
import { type PointerAt, resizeBar } from '../../shared/resize-bar';
import { local } from '../../shared/storage';

const KEY = 'asideWidth';
const MIN = 240;
const MAX = 480;

const onChanged = (width: number) => local.set(KEY, width);

/** The user drags the right edge; the width is kept. */
export function useWidth() {
  // Read once, when the component mounts. Nothing stored, or no number, becomes 0 and so 240; a
  // stored 900 becomes 480.
  const [width] = useState(() => clamp(Number(local.get(KEY)) || 0, MIN, MAX));
  return {
    style: { width },
    onPointerMove: (event: PointerAt) =>
      resizeBar.hoverResizeBar(event, { dir: 0, area: 1, min: MIN, max: MAX, onChanged }),
    onPointerLeave: () => resizeBar.leaveResizeBar(),
  };
}

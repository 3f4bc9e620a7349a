import { clamp } from 'lodash-es';
import { useEffect, useState } from 'react';
import { bus } from '../page';
import { local } from '../page/storage';
import { type PointerAt, resizeBar } from './resize-bar';

const KEY = 'asideWidth';
const MIN = 240;
const MAX = 480;

const kept = (): number => clamp(Number(local.get(KEY)) || 0, MIN, MAX);

function onChanged(width: number): void {
  local.set(KEY, width);
  bus()?.emit(KEY);
}

/**
 * The width of the column beside the navigation. The user drags its right edge; all screens follow, so
 * that the search field stays where it is when another one is opened.
 */
export function useAsideWidth() {
  const [width, setWidth] = useState(kept);
  useEffect(() => {
    const follow = () => setWidth(kept());
    bus()?.on(KEY, follow);
    return () => bus()?.off(KEY, follow);
  }, []);
  return {
    style: { width },
    onPointerMove: (event: PointerAt) =>
      resizeBar.hoverResizeBar(event, { dir: 0, area: 1, min: MIN, max: MAX, onChanged }),
    onPointerLeave: () => resizeBar.leaveResizeBar(),
  };
}

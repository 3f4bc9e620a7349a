/*
 * Measures the column's box and lets roomFor turn the sizes into a number of items. It measures on
 * mounting, when folding or names change the items' height, and once resizing has paused.
 */
import { debounce } from 'lodash-es';
import { useLayoutEffect, useRef, useState } from 'react';
import { store } from '../store';
import { roomFor } from './nav-entries';

const MEASURE_DELAY = 150;
const GAP = 4;
const FIRST_ROOM = 4;

/** Follows how many items the window's height allows. */
export function useNavRoom() {
  const { mainNavs, centerNavs, navsUnfolded, showNavName } = store.state.mainInfo;
  const [sizes, setSizes] = useState<{ itemHeight: number; free: number }>();
  const area = useRef<HTMLDivElement>(null);
  // A layout effect runs before the browser paints, so the guess of FIRST_ROOM gives way to the
  // measured room unseen.
  useLayoutEffect(() => {
    const measure = () => {
      const box = area.current;
      if (!box) return;
      const first = box.querySelector<HTMLElement>('.panel-frame-head-menu > .nav-item');
      const bottom = box.querySelector<HTMLElement>('.panel-frame-bom');
      const expected = navsUnfolded ? 32 : showNavName ? 46 : 36;
      // With an item of 46, a box of 600 and a foot of 100, this stores an itemHeight of 50 and
      // 500 free.
      setSizes({
        itemHeight: (first?.offsetHeight || expected) + GAP,
        free: box.clientHeight - (bottom?.offsetHeight ?? 0),
      });
    };
    const onResize = debounce(measure, MEASURE_DELAY);
    measure();
    window.addEventListener('resize', onResize);
    return () => {
      window.removeEventListener('resize', onResize);
      onResize.cancel();
    };
  }, [navsUnfolded, showNavName]);
  const items = mainNavs.length + centerNavs.length;
  return { area, room: sizes ? roomFor({ ...sizes, items }) : FIRST_ROOM };
}

import { action } from 'mobx';
import type { MainInfoState } from './state';

const DRAG_DELAY = 200;

/** The "more" list of the column: it opens while an item is dragged, so that it can be dropped there. */
interface DropdownHandle {
  onSetOverlay?(shown: boolean): void;
}

/** The item of the column that the user drags to another place. */
export function draggedNavs(state: MainInfoState) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let moreList: DropdownHandle | null = null;

  const setDragNavKey = action('拖拽消息数据', (key: string | null = null) => {
    state.dragNavKey = key;
  });

  const clearDragNavKey = (): void => {
    clearTimeout(timer);
    setDragNavKey(null);
    window.removeEventListener('mouseup', clearDragNavKey);
    document.body.classList.remove('nav-draging');
    moreList?.onSetOverlay?.(false);
    moreList = null;
  };

  return {
    setDragNavKey,
    clearDragNavKey,

    /** What makes an item of the column draggable. */
    getDragNavAttrs: (key: string, dropdown?: DropdownHandle | null) => ({
      draggable: true,
      onDragStart: () => {
        clearTimeout(timer);
        timer = setTimeout(() => {
          setDragNavKey(key);
          document.body.classList.add('nav-draging');
          window.addEventListener('mouseup', clearDragNavKey);
          moreList = dropdown ?? null;
          dropdown?.onSetOverlay?.(true);
        }, DRAG_DELAY);
      },
      onDragEnd: clearDragNavKey,
    }),
  };
}

import { useStable } from 'component-kit/use-stable';
import {
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  type SyntheticEvent,
  useRef,
  useState,
} from 'react';
import { choosePlace } from '../../shared/answers/here';
import { foldAppId, foldGroupId } from '../../shared/records';
import { lastInputWasKey } from '../../shared/widgets/last-input';
import { RightMenus } from '../../shared/widgets/right-menus';
import { store } from '../store';
import type { SessionView } from '../store/views';
import { sessionMenu } from './item/menu';
import { openRow } from './open';

const EDITOR = '.msg-rich-text-inner';

export const idAt = ({ target }: Pick<SyntheticEvent, 'target'>): string | undefined =>
  target instanceof Element ? target.closest<HTMLElement>('[data-sid]')?.dataset.sid : undefined;

/** Tells screen readers which row the keys have reached, since the list itself has the focus. */
function tellReached(list: HTMLElement): void {
  const row = list.querySelector('.active');
  if (row) list.setAttribute('aria-activedescendant', row.id);
}

/** What the mouse and the keys do with the rows. One listener serves them all. */
export function useRowEvents(rows: readonly SessionView[]) {
  /** Whose menu is open. */
  const [marked, mark] = useState<string>();
  const pressed = useRef<string>(undefined);
  /** The user has gone to a row by the keys. Else an app's conversation, without a composer, has given them to the list. */
  const isOwnWay = useRef(false);
  /** The arrow keys go from row to row. */
  const isWalking = useRef(false);
  const rowOf = (id?: string) => rows.find((row) => row.id === id);

  function showMenu(id: string | undefined, top: number, left: number): void {
    const row = rowOf(id);
    if (!row || row.id === foldGroupId || row.id === foldAppId) return;
    const onHide = () => mark((now) => (now === row.id ? undefined : now));
    RightMenus.show({ top, left, list: sessionMenu(row), onHide });
    mark(row.id);
  }

  return {
    marked,
    events: {
      // The list may move between the press and its end: who was pressed is opened.
      onMouseDown: useStable((event: MouseEvent) => {
        pressed.current = idAt(event);
      }),
      onClick: useStable((event: MouseEvent) => {
        isOwnWay.current = false;
        const id = idAt(event);
        // A click without a press comes from software that helps to use the page.
        const row = id && rowOf(event.detail > 0 ? pressed.current : id);
        if (row) openRow(row);
      }),
      onContextMenu: useStable((event: MouseEvent) => {
        event.preventDefault();
        event.stopPropagation();
        const id = idAt(event);
        if (id) return showMenu(id, event.clientY, event.clientX);
        // The menu key opens the menu of the active row.
        const row = event.currentTarget.querySelector<HTMLElement>('.active');
        const box = row?.getBoundingClientRect();
        if (row && box) showMenu(row.dataset.sid, box.top + box.height / 2, box.left + box.height);
      }),
      onKeyDown: useStable((event: KeyboardEvent<HTMLElement>) => {
        const { key, keyCode, currentTarget } = event;
        const [first] = rows;
        const isNoneOpen = !currentTarget.querySelector('.active');
        if (key === 'Tab' || key === 'Enter') isWalking.current = false;
        if (store.action.session.switchCurrentByKeyCode(keyCode)) {
          isWalking.current = isOwnWay.current;
          // The focus moves from the row that Tab has reached to the list, so that its ring follows
          // the active row.
          currentTarget.focus({ preventScroll: true });
          tellReached(currentTarget);
        } else if (isNoneOpen && first && (key === 'ArrowDown' || key === 'Enter')) openRow(first);
        else if (key === 'Enter') {
          choosePlace();
          window._msgInputCom?.focus();
        } else return;
        event.preventDefault();
      }),
      onFocus: useStable(({ target, currentTarget, relatedTarget }: FocusEvent<HTMLElement>) => {
        if (isWalking.current || currentTarget.contains(relatedTarget)) return;
        isOwnWay.current = target !== currentTarget;
      }),
      // The editor of a conversation that opens takes the focus. On the way through the list it stays here.
      onBlur: useStable(({ currentTarget, relatedTarget }: FocusEvent<HTMLElement>) => {
        if (currentTarget.contains(relatedTarget)) return;
        const isTaken = isWalking.current && lastInputWasKey() && relatedTarget?.matches(EDITOR);
        if (isTaken) currentTarget.focus({ preventScroll: true });
        else {
          isWalking.current = false;
          currentTarget.removeAttribute('aria-activedescendant');
        }
      }),
    },
  };
}

import { debounce } from 'lodash-es';
import { useEffect } from 'react';
import { bus } from '../../shared/page';

const EVENT = 'scrollToSession';
const DELAY = 200;
const FIRST = 'gotoFirst';

function scrollTo(id: string, isToStart?: boolean, isSmooth?: boolean): void {
  const rows = [...document.querySelectorAll<HTMLElement>('.im-session-list [data-sid]')];
  const row = id === FIRST ? rows[0] : rows.find(({ dataset }) => dataset.sid === id);
  row?.scrollIntoView({
    block: isToStart ? 'start' : 'nearest',
    behavior: isSmooth ? 'smooth' : 'auto',
  });
}

/** Scrolls to the row that another module asks for. Of a quick series only the last counts. */
export function useScrollToSession(): void {
  useEffect(() => {
    const scroll = debounce(scrollTo, DELAY);
    bus()?.on(EVENT, scroll);
    return () => {
      bus()?.off(EVENT, scroll);
      scroll.cancel();
    };
  }, []);
}

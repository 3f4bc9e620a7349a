import { bus } from '../../../shared/page';

const DELAY = 300;

/**
 * Scrolls to a conversation's row once the list is drawn. Of a quick series only the last call
 * counts.
 */
export function listScroll() {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return (id: string, isWanted: () => boolean = () => true): void => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      if (isWanted()) bus()?.emit('scrollToSession', id);
    }, DELAY);
  };
}

export type ScrollToRow = ReturnType<typeof listScroll>;

import { bus } from '../../../shared/page';

const DELAY = 300;

/** Brings a conversation's row in sight once the list stands. Only the last wish of a quick series counts. */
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

import { debounce } from 'lodash-es';
import { reaction } from 'mobx';
import { useEffect, useState } from 'react';
import { number } from '../../../shared/values/read';
import type { MessageItemHandle } from '../../message-view/item';
import { itemsInView } from '../../message-view/list/seen';
import { store } from '../../store';

const SCROLLED_MS = 200;
const READ_MS = 500;

const folded = () => store.computed.session.foldAppSessions;

/** Marks all folded apps as read: a user who has seen one new picture has looked through the panel. */
function readAll(): void {
  for (const { id, type, mark } of folded()) {
    if (number(mark) > 0) store.action.session.updateSessionUnreadNum({ id, type, num: 0 });
  }
}

/** Loads the pictures that come into view, each once, and then has all folded apps read. */
class Seen {
  readonly items = new Map<string, MessageItemHandle>();
  box: HTMLElement | null = null;
  readonly #started = new WeakSet<MessageItemHandle>();
  readonly #readSoon = debounce(readAll, READ_MS);

  readonly check = (): void => {
    const fresh = itemsInView(this.box, this.items)
      .map(([, item]) => item)
      .filter((item) => !this.#started.has(item));
    if (fresh.length === 0) return;
    for (const item of fresh) {
      this.#started.add(item);
      item.lazyLoad();
    }
    this.#readSoon();
  };
  readonly checkSoon = debounce(this.check, SCROLLED_MS);

  stop(): void {
    this.checkSoon.cancel();
    this.#readSoon.cancel();
  }
}

export function useSeen(): Seen {
  const [seen] = useState(() => new Seen());
  useEffect(() => {
    // The new pictures are there after the next drawing.
    const stop = reaction(folded, () => requestAnimationFrame(seen.check), {
      fireImmediately: true,
    });
    return () => {
      stop();
      seen.stop();
    };
  }, [seen]);
  return seen;
}

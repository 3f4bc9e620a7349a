import { type ReactNode, useSyncExternalStore } from 'react';
import { createRoot } from 'react-dom/client';
import { NoticeItem, type NoticeKey } from './notice-item';

export interface Notice {
  key?: NoticeKey;
  /** Seconds; without them the notice stays. */
  duration?: number;
  content: ReactNode;
  /** Closing was asked for. */
  close?: boolean;
}

const AT_MOST = 2;
const loadedAt = Date.now();
let unnamed = 0;

/** The notices of one box. They can be added before the box is drawn. */
class Notices {
  #list: readonly (Notice & { key: NoticeKey })[] = [];
  readonly #listeners = new Set<() => void>();

  readonly subscribe = (listener: () => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  readonly get = () => this.#list;

  readonly add = (notice: Notice): void => {
    const { key = `rcNotification_${loadedAt}_${unnamed++}` } = notice;
    if (this.#list.some((known) => known.key === key)) return;
    this.#set([...this.#list.slice(1 - AT_MOST), { ...notice, key }]);
  };

  readonly remove = (key: NoticeKey): void => {
    this.#set(this.#list.filter((notice) => notice.key !== key));
  };

  readonly close = (key: NoticeKey): void => {
    this.#set(
      this.#list.map((notice) => (notice.key === key ? { ...notice, close: true } : notice)),
    );
  };

  #set(list: readonly (Notice & { key: NoticeKey })[]): void {
    this.#list = list;
    for (const listener of this.#listeners) listener();
  }
}

function Box({ notices }: { notices: Notices }) {
  const list = useSyncExternalStore(notices.subscribe, notices.get);
  return (
    <div className="message-modal-warp" role="status">
      {list.map(({ key, duration, content, close }) => (
        <NoticeItem key={key} keys={key} duration={duration} close={close} onClose={notices.remove}>
          {content}
        </NoticeItem>
      ))}
    </div>
  );
}

export interface NotificationControl {
  notice(notice: Notice): void;
  /** Takes a notice away at once. */
  removeNotice(key: NoticeKey): void;
  /** Takes a notice away after its closing animation. */
  animateRemove(key: NoticeKey): void;
  destroy(): void;
}

/** A place on the page for short notices; it shows the newest two. */
export const NotificationBox = {
  newInstance(): NotificationControl {
    const block = document.createElement('div');
    block.dataset.desc = 'Notification Box';
    document.body.append(block);
    const notices = new Notices();
    const root = createRoot(block);
    root.render(<Box notices={notices} />);
    return {
      notice: notices.add,
      removeNotice: notices.remove,
      animateRemove: notices.close,
      destroy: () => {
        root.unmount();
        block.remove();
      },
    };
  },
};

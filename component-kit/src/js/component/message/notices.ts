import type { ReactNode } from 'react';

interface NoticeRecord {
  key: string;
  content: ReactNode;
  /** Seconds; 0: until it is closed. */
  duration: number;
  /** Seconds until it shows. */
  delay: number;
  onClose?: () => void;
}

/** The toasts on screen, oldest first, with their times. */
export class Notices {
  #shown: readonly NoticeRecord[] = [];
  readonly #timers = new Map<string, ReturnType<typeof setTimeout>>();
  /** Toasts on their way out that have something left to do. */
  readonly #leaving = new Map<string, { atOnce: boolean; onClose?: () => void }>();
  readonly #listeners = new Set<() => void>();

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  readonly shown = (): readonly NoticeRecord[] => this.#shown;

  notice(record: NoticeRecord): void {
    setTimeout(() => {
      if (this.#find(record.key)) return;
      this.#show([...this.#shown, record]);
      this.refresh(record.key);
    }, record.delay * 1000);
  }

  /** Starts the toast's time anew. */
  refresh(key: string): void {
    const duration = this.#find(key)?.duration;
    clearTimeout(this.#timers.get(key));
    if (duration)
      this.#timers.set(
        key,
        setTimeout(() => this.#close(key, false), duration * 1000),
      );
  }

  /** The toast disappears at once, and its `onClose` runs. */
  animateRemove(key: string): void {
    this.#close(key, true);
  }

  /** The toast slides out, and its `onClose` doesn't run. */
  removeNotice(key: string): void {
    clearTimeout(this.#timers.get(key));
    this.#timers.delete(key);
    if (this.#find(key)) this.#show(this.#shown.filter((record) => record.key !== key));
  }

  readonly leavesAtOnce = (key: string): boolean => this.#leaving.get(key)?.atOnce ?? false;

  gone(key: string): void {
    const left = this.#leaving.get(key);
    this.#leaving.delete(key);
    left?.onClose?.();
  }

  #close(key: string, atOnce: boolean): void {
    const record = this.#find(key);
    if (!record) return;
    this.#leaving.set(key, { atOnce, onClose: record.onClose });
    this.removeNotice(key);
  }

  #find(key: string): NoticeRecord | undefined {
    return this.#shown.find((record) => record.key === key);
  }

  #show(records: readonly NoticeRecord[]): void {
    this.#shown = records;
    for (const listener of this.#listeners) listener();
  }
}

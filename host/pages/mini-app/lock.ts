import { find } from '../dom';

/** While anything asks or loads, the app can't be used; closing the window always works. */
export class Lock {
  readonly #frame = find<HTMLIFrameElement>('iframe');
  readonly #parts = [this.#frame, ...['.back', '.more', '.tab-bar'].map((part) => find(part))];
  readonly #holders = new Set<string>();
  /** The elements that get the focus back: one in this page, and one inside the frame. */
  #left: HTMLElement[] = [];

  hold(holder: string): void {
    if (!this.#holders.size) this.#left = this.#focused();
    this.#holders.add(holder);
    this.#apply(true);
  }

  release(holder: string): void {
    if (!this.#holders.delete(holder) || this.#holders.size) return;
    this.#apply(false);
    for (const element of this.#left) element.focus({ preventScroll: true });
  }

  #apply(isLocked: boolean): void {
    document.documentElement.classList.toggle('doc-pointer-events', isLocked);
    for (const part of this.#parts) part.inert = isLocked;
  }

  /** The frame must be remembered together with the field inside it, where the user was typing. */
  #focused(): HTMLElement[] {
    return [document, this.#frame.contentDocument].flatMap(
      (place) => place?.querySelector<HTMLElement>(':focus') ?? [],
    );
  }
}

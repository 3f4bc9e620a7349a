import type { PicHost } from '../../pageinit/pic-preview';
import { find } from '../dom';
import { Loads } from './loads';
import { Picture } from './picture';
import { merged, NO_PICTURE } from './record';
import { mark, type Word } from './speech';
import type { Status } from './status';

/** Between two turns of the page. */
const PAUSE_MS = 150;

export type Direction = 'up' | 'down';

/** Shows the main page's current picture, and asks for the one beside it. */
export class Viewer {
  /** Address of the picture that shows, or is about to. */
  url = '';
  readonly picture = new Picture(find('.area'), find('.picture'));
  readonly #host: PicHost;
  readonly #status: Status;
  /** Hears of every new picture, before it is there. */
  readonly #onChange: (url: string) => void;
  readonly #loads = new Loads((url, percent) => {
    if (url === this.#record.url) this.#status.showProgress(percent);
  });
  #record = NO_PICTURE;
  /** Address of the picture that is there, and not only on its way. */
  #shown = '';
  /** Counts pictures on their way: what arrives for an older one changes nothing. */
  #latest = 0;
  #lastTurn = 0;

  constructor(host: PicHost, status: Status, onChange: (url: string) => void) {
    this.#host = host;
    this.#status = status;
    this.#onChange = onChange;
  }

  /**
   * Shows the current picture. `isFirst`, when the page has just loaded, allows that there is none.
   */
  async render(isFirst = false): Promise<void> {
    const isLate = this.#begin();
    const record = merged(this.#record, await this.#host.send('readPicDatas'));
    if (isLate()) return;
    if (!record && !isFirst) {
      this.#fail('noRecord');
      return;
    }
    const { opening } = this.#record;
    this.#record = record ?? this.#record;
    this.#showTurns();
    if (this.#record.opening !== opening) this.#forgetChanges();
    // If the same picture is shown already, it stays as the user has turned and zoomed it.
    if (this.#shown && this.#shown === this.#record.url) return this.#status.hide();
    await this.#loads.load(this.#record.url);
    if (!isLate()) this.#set(this.#record.url);
  }

  turnPage(direction: Direction): void {
    const now = Date.now();
    if (now - this.#lastTurn < PAUSE_MS) return;
    this.#lastTurn = now;
    const { url, status, isMultiple, isFirstImg, isLastImg } = this.#record;
    const isBusy = status === 'loading' || this.#loads.isRunning(url);
    const isAtEnd = direction === 'up' ? isFirstImg : isLastImg;
    if (!isMultiple || isBusy || isAtEnd) return;
    this.#status.showProgress(0);
    this.#host.send('sendPicPreviewEvent', { action: 'turnThePage', data: direction });
  }

  /** Removes the picture, so that the next opening doesn't show it for a moment. */
  clear(): void {
    this.#set('');
    this.#status.showProgress(0);
  }

  #begin(): () => boolean {
    this.#latest += 1;
    const own = this.#latest;
    return () => own !== this.#latest;
  }

  #forgetChanges(): void {
    this.picture.showAnew();
    this.#onChange(this.url);
  }

  /** The old picture stays until the new one is there. */
  #set(url: string): void {
    const isLate = this.#begin();
    this.url = url;
    this.#shown = '';
    this.#onChange(url);
    if (!url) {
      this.picture.show();
      return;
    }
    this.#status.showProgress(99.99);
    const image = new Image();
    image.onload = () => {
      if (isLate()) return;
      this.#status.hide();
      this.#shown = url;
      this.picture.show(image);
    };
    image.onerror = () => {
      if (!isLate()) this.#fail('notLoaded');
    };
    image.src = url;
  }

  #fail(reason: Word): void {
    this.#set('');
    this.#status.show(reason, true);
  }

  #showTurns(): void {
    const { isMultiple, isFirstImg, isLastImg } = this.#record;
    showTurn('.turn.up', isMultiple, isFirstImg, isFirstImg ? 'first' : 'previous');
    showTurn('.turn.down', isMultiple, isLastImg, isLastImg ? 'last' : 'next');
  }
}

function showTurn(selector: string, isShown: boolean, isAtEnd: boolean, title: Word): void {
  const button = find<HTMLButtonElement>(selector);
  button.hidden = !isShown;
  button.disabled = isAtEnd;
  mark(button, 'title', title);
}

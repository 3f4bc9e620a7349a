import type { PicHost } from '../../pageinit/pic-preview';
import { find } from '../dom';
import { mark, say } from './speech';
import type { Status } from './status';

const NOTICE_MS = 3000;

/** Finds the text in the picture and shows it in a panel beside it. */
export class TextFinder {
  onToggle?: (isOpen: boolean) => void;
  readonly #panel = find('.found-text');
  readonly #host: PicHost;
  readonly #status: Status;
  #url = '';
  #isRunning = false;

  constructor(host: PicHost, status: Status) {
    this.#host = host;
    this.#status = status;
    nameText(this.#panel);
  }

  /** The text of the last picture goes with it. */
  setPicture(url: string): void {
    this.#url = url;
    this.#show([]);
  }

  async toggle(): Promise<void> {
    if (this.#isRunning) return;
    if (!this.#panel.hidden) {
      this.#show([]);
      return;
    }
    const url = this.#url;
    if (!url) {
      setTimeout(this.#status.show('noPicture', true), NOTICE_MS);
      return;
    }
    this.#isRunning = true;
    const hide = this.#status.show('reading');
    const answer = await this.#host.send('imgOcrTxt', { url });
    hide();
    this.#isRunning = false;
    if (url !== this.#url) return;
    const lines = readLines(answer);
    this.#panel.classList.toggle('is-empty', !lines.length);
    this.#show(lines.length ? lines : [say('notFound') + reasonOf(answer)]);
  }

  /** Without text there is no panel. */
  #show(paragraphs: string[]): void {
    const isOpen = paragraphs.length > 0;
    if (isOpen === !this.#panel.hidden) return;
    this.#panel.replaceChildren(
      ...paragraphs.map((text) =>
        nameText(Object.assign(document.createElement('p'), { textContent: text })),
      ),
    );
    this.#panel.hidden = !isOpen;
    this.onToggle?.(isOpen);
    this.#host.send('makeRoomForPicText', isOpen);
  }
}

/** By this tooltip the host's context menu knows the panel. */
const nameText = (element: HTMLElement): HTMLElement => mark(element, 'title', 'found');

/** The lines recognised are the first element of a list; any other text stands by itself. */
function readLines(answer: unknown): string[] {
  const { datas } = Object(answer) as { datas?: unknown };
  const found: unknown = Array.isArray(datas) ? datas[0] : datas;
  const lines: unknown[] = Array.isArray(found) ? found : [found];
  return lines.filter((line): line is string => typeof line === 'string' && line !== '');
}

function reasonOf(answer: unknown): string {
  const { errMsg } = Object(answer) as { errMsg?: unknown };
  return errMsg ? `(${errMsg})` : '';
}

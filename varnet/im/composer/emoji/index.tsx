import { holdEsc } from 'component-kit/esc';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { bus } from '../../../shared/page';
import { main } from '../../../shared/page/event-names';
import { lastInputWasKey } from '../../../shared/widgets/last-input';
import { EmoBox, type EmoOptions } from './panel';

/** The panel of emoji and stickers. It is made when it is first opened, and stays. */
class EmojiPanel {
  readonly #root: Root;
  #options: EmoOptions = {};
  /**
   * Whether the panel takes the focus. Opened by mouse it doesn't, so that the user can go on
   * typing.
   */
  #takesKeys = false;
  #releaseEsc?: () => void;

  constructor() {
    const box = document.createElement('div');
    document.body.append(box);
    this.#root = createRoot(box);
    bus()?.listen({ [main.logout]: this.hide, hideEmoBox: this.hide });
  }

  get isShown(): boolean {
    return this.#releaseEsc !== undefined;
  }

  /** Opens the panel at a new place. Without a callback, the last one stays in force. */
  readonly show = (options: EmoOptions = {}): void => {
    this.#options = { ...this.#options, ...options };
    this.#takesKeys = lastInputWasKey();
    this.#releaseEsc ??= holdEsc(this.hide, 'EmoBox');
    this.#draw();
  };

  readonly hide = (): void => {
    if (!this.#releaseEsc) return;
    this.#releaseEsc();
    this.#releaseEsc = undefined;
    // Drawn at once, so that the focus is back in the editor before the chosen emoji is inserted.
    flushSync(() => this.#draw());
  };

  #draw(): void {
    this.#root.render(
      <EmoBox
        {...this.#options}
        isShown={this.isShown}
        takesKeys={this.#takesKeys}
        hide={this.hide}
      />,
    );
  }
}

let panel: EmojiPanel | undefined;

/** Opens the panel; `callback` is given the emoji that the user chooses. */
export function showEmo(options: EmoOptions): EmojiPanel {
  panel ??= new EmojiPanel();
  panel.show(options);
  return panel;
}

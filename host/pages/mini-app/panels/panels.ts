import { element } from '../../dom';
import type { Lock } from '../lock';

export interface Choice {
  label: string;
  /** As the app wrote it. */
  colour?: string;
  act(): void;
}

export interface Panel {
  /** One of a kind is open at a time. */
  kind: 'alert' | 'prompt' | 'sheet' | 'images' | 'error' | 'feedback';
  /** Also what screen readers call it. */
  title: string;
  content?: HTMLElement[];
  /** Choices of equal weight, one below the other. */
  list?: Choice[];
  /** Also by Enter. */
  confirm?: Choice;
  /** Also by Escape. */
  cancel?: Choice;
}

interface OpenPanel {
  element: HTMLElement;
  confirm?: HTMLElement;
  cancel?: HTMLElement;
}

/** What asks stands over the page until it is answered, the newest on top. */
export class Panels {
  readonly #lock: Lock;
  readonly #open = new Map<string, OpenPanel>();

  constructor(lock: Lock) {
    this.#lock = lock;
    // On the whole document, since a click beside the panel takes the focus out of it.
    document.addEventListener('keydown', (event) => this.#onKey(event));
  }

  show(panel: Panel): void {
    const { kind, title, content = [], list = [] } = panel;
    this.#open.get(kind)?.element.remove();
    this.#open.delete(kind);

    const box = element('section', `panel ${kind}`);
    box.role = 'dialog';
    box.ariaLabel = title;
    box.tabIndex = -1;
    const button = (choice: Choice | undefined, className: string) =>
      choice && this.#button(kind, choice, className);
    const confirm = button(panel.confirm, 'button primary');
    const cancel = button(panel.cancel, 'button');
    const foot = element('footer', '');
    foot.append(...[cancel, confirm].filter((part) => part !== undefined));
    const rows = list.map((choice) => this.#button(kind, choice, 'row'));
    box.append(...content, ...rows, foot);

    this.#lock.hold(kind);
    this.#open.set(kind, { element: box, confirm, cancel });
    document.body.append(box);
    // As a whole, so that it is read out as a whole; the keys press its buttons all the same.
    (box.querySelector('input') ?? box).focus();
  }

  #close(kind: string): void {
    this.#open.get(kind)?.element.remove();
    this.#open.delete(kind);
    this.#lock.release(kind);
  }

  #button(kind: string, { label, colour = '', act }: Choice, className: string): HTMLElement {
    const button = element('button', className, label);
    button.style.color = colour;
    button.addEventListener('click', () => {
      this.#close(kind);
      act();
    });
    return button;
  }

  #onKey(event: KeyboardEvent): void {
    const { key, target, isComposing, repeat } = event;
    const top = [...this.#open.values()].at(-1);
    // A key that was down before the question came is no answer to it.
    if (!top || isComposing || repeat) return;
    // A button that has the focus answers to Enter by itself.
    const isConfirmed = key === 'Enter' && !(target instanceof HTMLButtonElement);
    const pressed = key === 'Escape' ? top.cancel : isConfirmed && top.confirm;
    if (!pressed) return;
    // Otherwise the same key would also press the button that gets the focus back.
    event.preventDefault();
    pressed.click();
  }
}

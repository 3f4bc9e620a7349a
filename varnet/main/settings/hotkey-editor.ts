/*
 * Turns key presses into shortcut texts such as "Control+Shift+A" and has the store save them.
 * press() and release() track the keys that are down and write the text to typed, which the fields
 * show through textOf(). leave() saves when the focus goes, and restore() goes back to the
 * standard keys. The keys held are shared by all fields, as only one has the focus at a time.
 */
import { makeAutoObservable, runInAction } from 'mobx';
import { hasMacKeys } from '../../shared/host/mac-keys';
import { getText } from '../../shared/lang';
import { store } from '../store';

/**
 * By keyCode. Both Command keys give one name, so it can't stand twice in a shortcut.
 */
const MODIFIERS = new Map([
  [91, 'Command'],
  [93, 'Command'],
  [17, 'Control'],
  [18, 'Option'],
  [16, 'Shift'],
]);

/**
 * Either empty, for no shortcut, or at least one modifier and then one letter or digit.
 * "Control+Shift" and "A" both fail.
 */
const VALID = /^(?:(?:(?:Command|Control|Option|Shift)\+)+[\dA-Z])?$/;
const MOST_MODIFIERS = 2;

export interface Hotkey {
  /** The host's operation that the keys run. */
  name: 'openScreenShot' | 'switchVisible';
  title: string;
  /**
   * Without it the field offers no way to restore.
   */
  standard?: string;
}

export const hotkeys = (): Hotkey[] => [
  {
    name: 'openScreenShot',
    title: getText('settings.hotkeys.screenshot', '截图快捷键'),
    standard: hasMacKeys() ? 'Control+Command+X' : 'Ctrl+Alt+X',
  },
  { name: 'switchVisible', title: getText('settings.hotkeys.mainWindow', '显隐主面板') },
];

/**
 * Letters and digits have their character code as keyCode. F1 is 112, a small "p", and so fails
 * the test for capitals.
 */
const characterOf = (keyCode: number): string | undefined =>
  /^[\dA-Z]$/.exec(String.fromCharCode(keyCode))?.[0];

/** Makes a shortcut of the keys that the user holds together in one of the fields. */
export class HotkeyEditor {
  /** What the fields hold, once the user has been in them. */
  readonly typed: Partial<Record<Hotkey['name'], string>> = {};
  /**
   * In the order of pressing, which is also the order in the text.
   */
  #held: string[] = [];
  #key = '';

  constructor() {
    makeAutoObservable(this);
  }

  textOf(name: Hotkey['name']): string {
    // A cleared field holds "", which ?? keeps, so the saved keys don't come back into view.
    return this.typed[name] ?? store.state.mainInfo.hotkeysConf[name] ?? '';
  }

  press(name: Hotkey['name'], keyCode: number): void {
    const modifier = MODIFIERS.get(keyCode);
    const character = characterOf(keyCode);
    if (modifier && !this.#held.includes(modifier)) this.#held.push(modifier);
    else if (!modifier && character) this.#key = character;
    else return;
    // With Control, Shift, Option and A held, only the first two modifiers count:
    // "Control+Shift+A".
    const keys = [...this.#held.slice(0, MOST_MODIFIERS), this.#key];
    this.typed[name] = keys.filter(Boolean).join('+');
  }

  release(name: Hotkey['name'], keyCode: number): void {
    const modifier = MODIFIERS.get(keyCode);
    this.#held = this.#held.filter((held) => held !== modifier);
    // With Command held, macOS sends no keyup for the letter, so the release of the last modifier
    // drops it too.
    if (this.#held.length === 0 || characterOf(keyCode) === this.#key) this.#key = '';
    const isAllReleased = this.#held.length === 0 && !this.#key;
    // Judged only when nothing is down, since "Control" alone is a fair step on the way to
    // "Control+K".
    if (isAllReleased && !VALID.test(this.textOf(name))) this.typed[name] = '';
  }

  /** Saves what the field holds. Keys that can't be had leave the field empty and the old ones in force. */
  async leave({ name, title }: Hotkey): Promise<void> {
    const keys = this.textOf(name);
    if (keys === (store.state.mainInfo.hotkeysConf[name] ?? '')) return;
    const failure = getText('settings.hotkeys.failed', '设置$0失败！', [title]);
    // Keys of the wrong form never reach the store.
    if (VALID.test(keys) && (await store.action.mainInfo.setHotkeys(name, keys, failure))) return;
    runInAction(() => {
      this.#held = [];
      this.#key = '';
      this.typed[name] = '';
    });
  }

  clear(name: Hotkey['name']): void {
    this.typed[name] = '';
  }

  async restore({ name, title, standard = '' }: Hotkey): Promise<void> {
    if (this.textOf(name) === standard) return;
    const failure = getText('settings.hotkeys.restoreFailed', '恢复默认$0失败！', [title]);
    // A refusal leaves the field as it was, unlike in leave().
    if (!(await store.action.mainInfo.setHotkeys(name, standard, failure))) return;
    runInAction(() => {
      this.typed[name] = standard;
    });
  }
}

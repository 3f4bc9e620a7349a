import { dialog } from './dialog';
import { unlessGone } from './engine/connection';
import { isHeadless } from './engine/flags';
import type { Dialog, Tab } from './engine/tab';
import type { PageLoads } from './page-loads';
import type { WebContents } from './web-contents';
import { windows } from './window';

/** What a page itself asks: whether it may stay, and its alerts and questions. */
export class PageDialogs {
  readonly #page: WebContents;
  readonly #loads: PageLoads;
  /** The host itself has asked the page to go. */
  isLeaving = false;
  /** A page without a screen only asks when it objects. */
  objects = true;

  constructor(page: WebContents, loads: PageLoads) {
    this.#page = page;
    this.#loads = loads;
  }

  async answer(tab: Tab, { type, message }: Dialog): Promise<void> {
    // On a screen the engine shows the others by itself.
    if (type !== 'beforeunload' && !isHeadless) return;
    const accept = type === 'beforeunload' ? this.#mayGo() : await this.#ask(type, message);
    await tab.session.send('Page.handleJavaScriptDialog', { accept }).catch(unlessGone);
  }

  async #ask(type: Dialog['type'], message: string): Promise<boolean> {
    const buttons = type === 'alert' ? ['OK'] : ['OK', 'Cancel'];
    const options = { message, buttons, cancelId: buttons.length - 1 };
    return (await dialog.showMessageBox(this.#page.window, options)).response === 0;
  }

  #mayGo(): boolean {
    const isClosedByUser = !this.isLeaving && !this.#loads.isAsked;
    this.isLeaving = false;
    if (isClosedByUser && !this.#page.window.agreesToClose()) return false;
    if (!this.objects || this.#page.ask('will-prevent-unload')) return true;
    windows.emit('stays');
    return false;
  }
}

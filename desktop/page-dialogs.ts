import { dirname } from 'node:path';
import { dialog } from './dialog';
import { unlessGone } from './engine/connection';
import { isHeadless } from './engine/flags';
import type { Chooser } from './engine/frames';
import type { Dialog, Tab } from './engine/tab';
import type { PageLoads } from './page-loads';
import type { WebContents } from './web-contents';
import { windows } from './window';

/** Where files were last chosen for a page. */
let lastFolder: string | undefined;

/** What a page itself asks: whether it may stay, and its alerts and questions. */
export class PageDialogs {
  readonly #page: WebContents;
  readonly #loads: PageLoads;
  /** Whether the host itself has asked the page to close. */
  isLeaving = false;
  /**
   * Whether the page objects to being left. On a screen, every page asks before it goes, and tells
   * this; elsewhere, only pages that object ask.
   */
  objects = true;

  constructor(page: WebContents, loads: PageLoads) {
    this.#page = page;
    this.#loads = loads;
  }

  async answer(tab: Tab, { type, message }: Dialog): Promise<void> {
    // On a screen, the engine shows the page's other dialogs itself.
    if (type !== 'beforeunload' && !isHeadless) return;
    const accept = type === 'beforeunload' ? this.#mayGo() : await this.#ask(type, message);
    await tab.session.send('Page.handleJavaScriptDialog', { accept }).catch(unlessGone);
  }

  /** Lets the user choose the files that a page wants. */
  async choose({ session, mode, type, requestId, backendNodeId }: Chooser): Promise<void> {
    const paths = await this.#files(type, mode === 'selectMultiple');
    if (requestId) {
      const action = paths.length > 0 ? 'accept' : 'cancel';
      await session.send('Page.handleFileChooser', { requestId, action, paths });
    } else if (paths.length > 0) {
      // Older engines know choosers by their fields alone.
      await session.send('DOM.setFileInputFiles', { files: paths, backendNodeId });
    }
  }

  async #files(type: Chooser['type'], isSeveral: boolean): Promise<string[]> {
    const { window } = this.#page;
    if (type === 'saveFile') {
      const { filePath } = await dialog.showSaveDialog(window, {});
      return filePath ? [filePath] : [];
    }
    const kind = type === 'directory' ? 'openDirectory' : 'openFile';
    const properties = [kind, ...(isSeveral ? ['multiSelections' as const] : [])] as const;
    const options = { properties: [...properties], defaultPath: lastFolder };
    const { filePaths } = await dialog.showOpenDialog(window, options);
    if (filePaths[0]) lastFolder = dirname(filePaths[0]);
    return filePaths;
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

import { dirname } from 'node:path';
import { filtersFor } from './accepted';
import { dialog } from './dialog';
import { unlessGone } from './engine/connection';
import { isHeadless } from './engine/flags';
import type { Chooser } from './engine/frames';
import type { Dialog, Tab } from './engine/tab';
import { words } from './language';
import type { PageLoads } from './page-loads';
import type { WebContents } from './web-contents';

/** Where files were last chosen for a page. */
let lastFolder: string | undefined;

/** An app that asks anew whether its user leaves it, so soon after his answer, asks again. */
const AGAIN_MS = 3000;
/** So often he is asked again. Then the app is left, and after as many times more emptied. */
const MOST_AGAIN = 5;

/** What a page itself asks: whether it may stay, and its alerts and questions. */
export class PageDialogs {
  readonly #page: WebContents;
  readonly #loads: PageLoads;
  /** Whether the host itself has asked the page to close. */
  isLeaving = false;
  /** On a screen, every page asks before its window is left, and says before whether it objects itself. */
  #objects?: boolean;
  /** The frame that asks to stay. */
  #asking?: { tab: Tab; frameId: string };
  /** The app that was left last or asked to stay, and how often it has asked again. */
  #asked = { app: '', times: 0 };
  #answeredAt = 0;

  constructor(page: WebContents, loads: PageLoads) {
    this.#page = page;
    this.#loads = loads;
  }

  async answer(tab: Tab, { type, message, frameId }: Dialog): Promise<void> {
    if (type === 'beforeunload') {
      this.#asking = { tab, frameId };
      await this.#decide();
    } else if (isHeadless) {
      // On a screen, the engine shows the page's other dialogs itself.
      await this.#close(tab, await this.#ask(type, message));
    }
  }

  noteLeaving(objects: boolean): void {
    this.#objects = objects;
    this.#decide();
  }

  /** The engine has had its answer, or the page is another one. */
  forget(): void {
    if (this.#asking) this.#answeredAt = Date.now();
    this.#asking = undefined;
    this.#objects = undefined;
  }

  /** Lets the user choose the files that a page wants. */
  async choose({ session, mode, type, requestId, backendNodeId }: Chooser): Promise<void> {
    const field = await session.send('DOM.describeNode', { backendNodeId }).catch(unlessGone);
    const { attributes = [] } = field?.node ?? {};
    const accept = attributes[attributes.indexOf('accept') + 1] ?? '';
    const filters = attributes.includes('accept') ? filtersFor(accept) : [];
    const paths = await this.#files(type, mode === 'selectMultiple', filters);
    if (requestId) {
      const action = paths.length > 0 ? 'accept' : 'cancel';
      await session.send('Page.handleFileChooser', { requestId, action, paths });
    } else if (paths.length > 0) {
      // Older engines know choosers by their fields alone.
      await session.send('DOM.setFileInputFiles', { files: paths, backendNodeId });
    }
  }

  async #files(
    type: Chooser['type'],
    isSeveral: boolean,
    filters: Electron.FileFilter[],
  ): Promise<string[]> {
    const { window } = this.#page;
    if (type === 'saveFile') {
      const { filePath } = await dialog.showSaveDialog(window, {});
      return filePath ? [filePath] : [];
    }
    const kind = type === 'directory' ? 'openDirectory' : 'openFile';
    const properties = [kind, ...(isSeveral ? ['multiSelections' as const] : [])] as const;
    const options = { properties: [...properties], defaultPath: lastFolder, filters };
    const { filePaths } = await dialog.showOpenDialog(window, options);
    if (filePaths[0]) lastFolder = dirname(filePaths[0]);
    return filePaths;
  }

  async #ask(type: Dialog['type'], message: string): Promise<boolean> {
    const buttons = type === 'alert' ? ['OK'] : ['OK', 'Cancel'];
    const options = { message, buttons, cancelId: buttons.length - 1 };
    return (await dialog.showMessageBox(this.#page.window, options)).response === 0;
  }

  /** The page and its frames ask in any order, and the engine hands on the first question alone. */
  async #decide(): Promise<void> {
    if (!this.#asking) return;
    const { tab, frameId } = this.#asking;
    const { isAsked, isWanted } = this.#loads;
    const isOfWindow =
      this.isLeaving ||
      frameId === tab.id ||
      (isHeadless ? isAsked || isWanted : this.#objects !== undefined);
    if (!isOfWindow) {
      // A frame is left by itself, which is between its page and the user.
      if (this.#isNagging(tab, frameId)) await this.#close(tab, true);
      else if (isHeadless)
        await this.#close(tab, await this.#ask('beforeunload', words().host.dialog.leave));
      return;
    }
    const wasLeaving = this.isLeaving;
    const objects = this.#objects ?? true;
    this.isLeaving = false;
    this.forget();
    if (wasLeaving) await this.#close(tab, this.#mayGo());
    else if (this.#loads.leadsApp()) await this.#close(tab, false);
    else if (isAsked) await this.#close(tab, !objects || this.#mayGo());
    else {
      // The user has clicked the window's button.
      await this.#close(tab, false);
      this.#page.window.closeByUser();
    }
  }

  /** A page that leads itself on and objects to it, again and again, would keep the user from the whole client. */
  #isNagging({ frames }: Tab, frameId: string): boolean {
    const app = frames.outermost(frameId);
    const isAgain = app === this.#asked.app && Date.now() - this.#answeredAt < AGAIN_MS;
    const times = isAgain ? this.#asked.times + 1 : 0;
    this.#asked = { app, times };
    if (times > 2 * MOST_AGAIN) frames.empty(app);
    return times > MOST_AGAIN;
  }

  async #close(tab: Tab, accept: boolean): Promise<void> {
    await tab.session.send('Page.handleJavaScriptDialog', { accept }).catch(unlessGone);
  }

  #mayGo(): boolean {
    if (this.#page.ask('will-prevent-unload')) return true;
    this.#page.window.noteObjection();
    return false;
  }
}

import { dirname } from 'node:path';
import { type Answer, answerDialogsBy, type Question } from './dialog';
import type { Protocol } from './engine/connection';
import { unlessGone } from './engine/connection';
import type { Tab } from './engine/tab';
import { Menu } from './menu';
import { type OverlayView, showOverlay } from './page/overlay';
import { makeDisplay, screen } from './screen';
import { BrowserWindow, windows } from './window';

/** What the system would show and the engine can't: drawn over a page, or asked through its choosers. */
export function showOnScreen(): void {
  answerDialogsBy(ask);
  Menu.showBy(popUp);
  windows.once('appeared', (first: BrowserWindow, tab: Tab) => {
    // An engine that doesn't tell leaves us with the usual size.
    measureScreens(tab).then(() => first.center(), unlessGone);
  });
}

async function overlay(tab: Tab, view: OverlayView): Promise<number> {
  const { value } = await tab.runAside(`(${showOverlay})(${JSON.stringify(view)})`);
  return typeof value === 'number' ? value : -1;
}

/** The page that can ask in the window's name. */
async function pageFor(window?: BrowserWindow): Promise<Tab | undefined> {
  const candidates = [window, BrowserWindow.getFocusedWindow(), ...BrowserWindow.getAllWindows()];
  const asker = candidates.find((candidate) => candidate && !candidate.isDestroyed());
  asker?.show();
  return asker?.webContents.currentTab();
}

async function popUp(menu: Menu, at: Electron.Point, window?: BrowserWindow): Promise<void> {
  const items = menu.items.filter(({ visible }) => visible);
  const tab = await pageFor(window);
  if (!tab) return;
  const choices = items.map(({ type, label, enabled }) => ({
    label: type === 'separator' ? '' : label,
    isEnabled: enabled,
  }));
  const choice = await overlay(tab, { choices, at, preferred: -1 });
  menu.closePopup();
  items[choice]?.click(window);
}

async function ask(question: Question): Promise<Answer> {
  const tab = await pageFor(question.window);
  if (!tab) return undefined;
  if (question.kind === 'message') return askMessage(tab, question.options);
  if (question.kind === 'save') return askForFile(tab, question.options);
  return askForFiles(tab, question.options);
}

async function askMessage(tab: Tab, options: Electron.MessageBoxOptions): Promise<Answer> {
  const { title, message, detail, buttons = ['OK'], defaultId = 0 } = options;
  const text = [message, detail].filter(Boolean).join('\n');
  const choices = buttons.map((label) => ({ label, isEnabled: true }));
  const choice = await overlay(tab, { title, text, choices, preferred: defaultId });
  return choice === -1 ? undefined : choice;
}

/** The engine hands pages files without their places, but tells us. */
async function placesOf(tab: Tab, files: Protocol.Runtime.RemoteObject): Promise<string[]> {
  const { objectId = '' } = files;
  const { result } = await tab.session.send('Runtime.getProperties', {
    objectId,
    ownProperties: true,
  });
  const own = result.filter(({ name }) => /^\d+$/.test(name));
  return Promise.all(
    own.map(async ({ value }) => {
      const file = { objectId: value?.objectId ?? '' };
      return (await tab.session.send('DOM.getFileInfo', file)).path;
    }),
  );
}

async function askForFiles(tab: Tab, options: Electron.OpenDialogOptions): Promise<string[]> {
  const { properties = [], filters = [] } = options;
  const isFolder = properties.includes('openDirectory') && !properties.includes('openFile');
  const chooser = {
    type: 'file',
    multiple: properties.includes('multiSelections'),
    webkitdirectory: isFolder,
    accept: filters.flatMap(({ extensions }) => extensions.map((end) => `.${end}`)).join(),
  };
  const files = await tab.runAside(`new Promise((resolve) => {
    const chooser = Object.assign(document.createElement('input'), ${JSON.stringify(chooser)});
    chooser.onchange = () => resolve([...chooser.files]);
    chooser.oncancel = () => resolve([]);
    chooser.click();
  })`);
  const places = await placesOf(tab, files);
  if (!isFolder || !places[0]) return places;
  // The engine lists what is in the folder; the folder is what all of it lies in.
  return [places.reduce(common, dirname(places[0]))];
}

function common(folder: string, place: string): string {
  return place.startsWith(`${folder}/`) || dirname(folder) === folder
    ? folder
    : common(dirname(folder), place);
}

async function askForFile(tab: Tab, options: Electron.SaveDialogOptions): Promise<Answer> {
  const suggestedName = options.defaultPath?.split(/[\\/]/).at(-1);
  const files = await tab.runAside(`showSaveFilePicker(${JSON.stringify({ suggestedName })})
    .then((handle) => handle.getFile())
    .then((file) => [file], () => [])`);
  return (await placesOf(tab, files))[0];
}

/** Learns where the real screens lie. */
async function measureScreens(tab: Tab): Promise<void> {
  const { screenInfos } = await tab.session.send('Emulation.getScreenInfos');
  const seen = screenInfos
    .toSorted((a, b) => Number(b.isPrimary) - Number(a.isPrimary))
    .map((info, index) => ({
      ...makeDisplay(
        index + 1,
        { x: info.left, y: info.top, width: info.width, height: info.height },
        {
          x: info.availLeft,
          y: info.availTop,
          width: info.availWidth,
          height: info.availHeight,
        },
      ),
      scaleFactor: info.devicePixelRatio,
    }));
  const [first, ...others] = seen;
  if (first) screen.displays = [first, ...others];
}

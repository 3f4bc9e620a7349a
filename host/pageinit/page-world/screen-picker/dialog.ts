import dismiss from '@fluentui/svg-icons/icons/dismiss_20_regular.svg';
import tokens from '../../../../look/tokens.css';
import type { ScreenSource } from '../../../channel';
import buttons from '../../../pages/button.css';
import { button, element, image } from './elements';
import { BLANK, grouped, isScreen, type WindowSource } from './groups';
import style from './screen-picker.css';
import type { PickerWords } from './words';

/**
 * Shows what can be shared, over the whole page; the function returned takes the dialog away. It lives
 * in a shadow of its own, since the page may be anybody's.
 */
export function openDialog(
  sources: ScreenSource[],
  words: PickerWords,
  onConfirm: (source: ScreenSource) => void,
  onCancel: () => void,
): () => void {
  let chosen: ScreenSource | undefined;
  const confirm = button('button primary', [words.yes], () => {
    confirm.disabled = true;
    if (chosen) onConfirm(chosen);
  });
  confirm.disabled = true;

  const cell = (source: ScreenSource, ...extra: Node[]) => {
    const thumbnail = image('thumbnail', source.thumbnail.url || BLANK);
    const name = element('span', 'name', [source.name]);
    const made = button('source', [thumbnail, ...extra, name], () => {
      chosen = source;
      confirm.disabled = false;
      for (const other of made.closest('.body')?.querySelectorAll('.source') ?? []) {
        other.ariaPressed = String(other === made);
      }
    });
    made.title = source.name;
    return made;
  };

  const screens = sources.filter(isScreen).map((source) => cell(source));
  const windows = grouped(sources.filter((source) => !isScreen(source)));
  const cells = windows.map((source) => cell(source, appIcon(source)));
  const body = element('div', 'body', [
    element('div', 'sources', screens),
    ...tabs(windows, words.all, (group) => {
      for (const [index, { group: own }] of windows.entries()) {
        const shown = cells[index];
        if (shown) shown.hidden = group !== 0 && group !== own;
      }
    }),
    element('div', 'sources', cells),
  ]);
  if (!sources.length) body.append(element('p', '', [words.none]));

  const close = button('close', [closeIcon()], onCancel);
  close.title = words.close;
  const dialog = element('dialog', '', [
    element('div', 'panel', [
      element('header', '', [words.title, close]),
      body,
      element('footer', '', [button('button', [words.no], onCancel), confirm]),
    ]),
  ]);
  // The page has keys of its own: its Esc would close whatever asked for the screen.
  dialog.addEventListener('keydown', (event) => event.stopPropagation());
  dialog.addEventListener('cancel', (event) => {
    event.preventDefault();
    onCancel();
  });
  return show(dialog);
}

const appIcon = ({ icon, processName }: WindowSource) => image('app', icon, processName);

/** One tab for each application, if there are several. */
function tabs(windows: WindowSource[], all: string, onChoose: (group: number) => void): Node[] {
  const groups = windows.filter(
    ({ group }, index) => windows.findIndex((other) => other.group === group) === index,
  );
  if (groups.length < 2) return [];
  const tab = (group: number, content: Node | string) => {
    const made = button('tab', [content], () => {
      for (const other of row.children) other.ariaPressed = String(other === made);
      onChoose(group);
    });
    made.ariaPressed = String(group === 0);
    return made;
  };
  const row = element('div', 'tabs', [
    tab(0, all),
    ...groups.map((source) => tab(source.group, appIcon(source))),
  ]);
  return [row];
}

const SVG = 'http://www.w3.org/2000/svg';

function closeIcon(): SVGElement {
  const icon = document.createElementNS(SVG, 'svg');
  icon.setAttribute('viewBox', '0 0 20 20');
  const path = document.createElementNS(SVG, 'path');
  path.setAttribute('d', / d="([^"]+)"/.exec(dismiss)?.[1] ?? '');
  icon.append(path);
  return icon;
}

/** The client's own pages have the look's variables, with the user's theme. */
const isOwnPage = (): boolean =>
  getComputedStyle(document.documentElement).getPropertyValue('--raised') !== '';

let sheets: CSSStyleSheet[] | undefined;

/** Pages of others get the look's variables here. */
function makeSheets(): CSSStyleSheet[] {
  const own: string[] = [style, buttons];
  const texts = isOwnPage() ? own : [tokens.replaceAll(':root', ':host'), ...own];
  return texts.map((text) => {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(text);
    return sheet;
  });
}

function show(dialog: HTMLDialogElement): () => void {
  const holder = document.createElement('screen-picker');
  const shadow = holder.attachShadow({ mode: 'open' });
  sheets ??= makeSheets();
  shadow.adoptedStyleSheets = sheets;
  shadow.append(dialog);
  document.body.append(holder);
  dialog.showModal();
  // The dialog itself gets the focus. Otherwise the close button would have it, with a focus ring.
  dialog.tabIndex = -1;
  dialog.focus();
  return () => holder.remove();
}

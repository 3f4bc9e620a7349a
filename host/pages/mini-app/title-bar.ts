import { barePath, isHomeOrTab } from '../../component/miniapps/page-paths';
import { drawIcon, find } from '../dom';
import { type App, readApp } from './app';
import { mark, say, writeName } from './speech';

/** The app may colour it, in any way that a style sheet could write. */
export class TitleBar {
  readonly #bar = find('.title-bar');
  readonly #back = find<HTMLButtonElement>('.back');
  readonly #title = find('.title');
  #app = readApp({});

  constructor(goBack: () => void) {
    this.#back.addEventListener('click', goBack);
    find('.close').addEventListener('click', () => window.close());
  }

  /** `depth` is how many pages the user came through. */
  showPage(app: App, pagePath: string, depth: number): void {
    this.#app = app;
    const [route] = barePath(pagePath).split('?', 1);
    const page = app.pages.find((record) => record.route === route);
    this.setTitle(page?.title || undefined);
    this.setColour(page?.colour);
    this.setBackground(page?.background);
    this.#showBack(depth > 1, isHomeOrTab(app, pagePath));
  }

  setTitle(title?: string): void {
    const { isDevServer } = this.#app;
    writeName(this.#title, isDevServer ? `${title ?? say('name')}(dev-server)` : title);
  }

  setColour(colour = ''): void {
    this.#setStyle('color', colour);
  }

  setBackground(colour = ''): void {
    this.#setStyle('background-color', colour);
  }

  /**
   * Shows a button to the last page. A page that was opened by a link has none before it, and gets
   * a button to the home page.
   */
  #showBack(hasEarlier: boolean, isTop: boolean): void {
    this.#back.hidden = !hasEarlier && isTop;
    mark(this.#back, 'title', hasEarlier ? 'back' : 'home');
    drawIcon(this.#back, hasEarlier ? 'back' : 'home');
  }

  /** Sets a colour of the bar. If the app's text is no colour, the default holds. */
  #setStyle(name: string, value: string): void {
    const { style } = this.#bar;
    style.removeProperty(name);
    style.setProperty(name, value);
    this.#bar.classList.toggle('is-coloured', Boolean(style.color));
    style.colorScheme = this.#scheme();
  }

  /**
   * Light or dark, to suit the colours that the app has set, whatever scheme the user has chosen.
   */
  #scheme(): string {
    const { color, backgroundColor } = this.#bar.style;
    if (!color && !backgroundColor) return '';
    const shown = getComputedStyle(this.#bar);
    const isLight = backgroundColor
      ? lightness(shown.backgroundColor) > 0.5
      : lightness(shown.color) < 0.5;
    return isLight ? 'light' : 'dark';
  }
}

/** Of a colour as the browser gives it back. */
function lightness(colour: string): number {
  const [red = 0, green = 0, blue = 0] = (colour.match(/[\d.]+/g) ?? []).map(Number);
  return (red * 0.299 + green * 0.587 + blue * 0.114) / 255;
}

import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isHeadless } from './engine/flags';
import type { Tab } from './engine/tab';
import { folderOf } from './folders';
import { screen } from './screen';

const NO_FRAME: Electron.Size = { width: 0, height: 0 };

const note = () => join(folderOf('userData'), 'Zoom.json');

let kept: Map<string, number> | undefined;

/** How large pages are shown, by their host or, for files, their path. */
function factors(): Map<string, number> {
  if (kept) return kept;
  try {
    kept = new Map(Object.entries(JSON.parse(readFileSync(note(), 'utf8'))));
  } catch {
    // Nobody has zoomed anything yet.
    kept = new Map();
  }
  return kept;
}

function keep(place: string, factor: number): void {
  factors().set(place, factor);
  if (factor === 1) factors().delete(place);
  try {
    writeFileSync(note(), JSON.stringify(Object.fromEntries(factors())));
  } catch (error) {
    console.warn('Could not keep the zoom:', (error as Error).message);
  }
}

/** The engine has no word for zoom: the page gets a smaller screen of larger pixels. */
export class PageZoom {
  #place = '';
  #isApplied = false;
  /** What the browser's own frame takes of the window; a zoomed page can't tell. */
  #frame?: Promise<Electron.Size>;

  get factor(): number {
    return factors().get(this.#place) ?? 1;
  }

  set factor(factor: number) {
    if (factor !== this.factor) keep(this.#place, factor);
  }

  /** A page is as large as its user had it last, also after a new start. */
  goTo(url: string): void {
    if (!URL.canParse(url)) return;
    const { hostname, pathname } = new URL(url);
    this.#place = hostname || pathname;
  }

  /** Makes the page fill its window, also after that has changed. */
  async fit(tab: Tab): Promise<void> {
    const isZoomed = this.factor !== 1;
    if (!isZoomed && !this.#isApplied) return;
    this.#isApplied = isZoomed;
    if (!isZoomed) {
      this.#frame = undefined;
      await tab.session.send('Emulation.clearDeviceMetricsOverride');
      return;
    }
    this.#frame ??= isHeadless ? Promise.resolve(NO_FRAME) : measureFrame(tab);
    const frame = await this.#frame;
    const { width = 0, height = 0 } = await tab.readBounds();
    await tab.session.send('Emulation.setDeviceMetricsOverride', {
      width: Math.round((width - frame.width) / this.factor),
      height: Math.round((height - frame.height) / this.factor),
      deviceScaleFactor: this.factor * screen.getPrimaryDisplay().scaleFactor,
      mobile: false,
      // On a screen the picture has to fill the window that is there.
      ...(!isHeadless && { scale: this.factor, dontSetVisibleSize: true }),
    });
  }
}

async function measureFrame(tab: Tab): Promise<Electron.Size> {
  const { value } = await tab.runAside(
    '[outerWidth - innerWidth, outerHeight - innerHeight].join()',
  );
  const [width = 0, height = 0] = String(value).split(',').map(Number);
  return { width, height };
}

import { isHeadless } from './engine/flags';
import type { Tab } from './engine/tab';
import { screen } from './screen';

const NO_FRAME: Electron.Size = { width: 0, height: 0 };

/** The engine has no word for zoom: the page gets a smaller screen of larger pixels. */
export class PageZoom {
  factor = 1;
  #isApplied = false;
  /** What the browser's own frame takes of the window; a zoomed page can't tell. */
  #frame?: Promise<Electron.Size>;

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

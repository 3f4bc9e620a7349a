import type { Tab } from './engine/tab';
import { screen } from './screen';

/** The engine has no word for zoom: the page gets a smaller screen of larger pixels. */
export class PageZoom {
  factor = 1;
  #isApplied = false;

  async fit({ session }: Tab, window: Electron.Size): Promise<void> {
    const isZoomed = this.factor !== 1;
    if (!isZoomed && !this.#isApplied) return;
    this.#isApplied = isZoomed;
    if (!isZoomed) {
      await session.send('Emulation.clearDeviceMetricsOverride');
      return;
    }
    await session.send('Emulation.setDeviceMetricsOverride', {
      width: Math.round(window.width / this.factor),
      height: Math.round(window.height / this.factor),
      deviceScaleFactor: this.factor * screen.getPrimaryDisplay().scaleFactor,
      mobile: false,
    });
  }
}

/*
 * Mirrors the settings that the desktop host keeps in observable fields. Requests go out through
 * inDesktop, and answers come back through #take, which alone writes them to the fields. start()
 * reads everything and listens for resizes; stop() must follow it, to end both.
 */
import { debounce } from 'lodash-es';
import { makeAutoObservable, runInAction } from 'mobx';
import { Latest } from '../../shared/answers/latest';
import { inDesktop } from '../desktop';

const STANDARD_ZOOMS = [70, 80, 90, 100, 110, 125, 150, 175, 200];
const LOWEST_ZOOM = 25;
const HIGHEST_ZOOM = 500;
const ZOOM_DELAY = 150;

/** In steps of 5 percent. The zoom keys go by factors that end between them. */
export function zoomPercent(factor: unknown): number {
  // Zero, undefined and text that is no number count as 1, that is 100 percent. 1.12 * 20 is 22.4,
  // rounded to 22, which gives 110.
  const percent = Math.round((Number(factor) || 1) * 20) * 5;
  return Math.min(HIGHEST_ZOOM, Math.max(LOWEST_ZOOM, percent));
}

/** What the desktop client itself keeps: read when the frame appears, and told by the host at each change. */
export class HostSettings {
  openAtLogin = false;
  isDisableGpu = true;
  /** Bytes. */
  cacheSize = 0;
  winZoomFactor = 100;
  readonly #latest = new Latest();

  constructor() {
    // An action made by MobX would wrap detectZoom and lack the cancel() that stop() needs.
    makeAutoObservable(this, { detectZoom: false });
  }

  get winZooms(): number[] {
    const { winZoomFactor } = this;
    if (STANDARD_ZOOMS.includes(winZoomFactor)) return STANDARD_ZOOMS;
    // Copied before sorting, since sort() changes its array and the standard list is shared. 140
    // lands between 125 and 150.
    return [...STANDARD_ZOOMS, winZoomFactor].sort((one, other) => one - other);
  }

  start(): void {
    void inDesktop((host) => {
      void this.#take(host.getOpenAtLogin(), (isOn) => {
        this.openAtLogin = Boolean(isOn);
      });
      void this.#take(host.hasDisableGpu(), (isOff) => {
        this.isDisableGpu = Boolean(isOff);
      });
      void this.readCacheSize();
      this.detectZoom();
      window.addEventListener('resize', this.detectZoom);
    });
  }

  /**
   * Cancels the waiting zoom reading too, which could otherwise still ask the host up to 150 ms
   * later.
   */
  stop(): void {
    this.#latest.stop();
    this.detectZoom.cancel();
    window.removeEventListener('resize', this.detectZoom);
  }

  readonly detectZoom = debounce(
    () =>
      inDesktop((host) =>
        this.#take(host.getZoomFactor(), (factor) => {
          this.winZoomFactor = zoomPercent(factor);
        }),
      ),
    ZOOM_DELAY,
  );

  /** `winZoomFactor` follows when the window's size changes with the zoom. */
  setZoom(percent: number): void {
    void inDesktop((host) => host.setZoomFactor(percent / 100));
  }

  async readCacheSize(): Promise<void> {
    await inDesktop((host) =>
      this.#take(host.getCacheSize(), (size) => {
        this.cacheSize = Number(size) || 0;
      }),
    );
  }

  async clearCache(): Promise<void> {
    await inDesktop((host) => host.clearCache());
    // Waits for the clearing, or the old size could be read.
    await this.readCacheSize();
  }

  async switchOpenAtLogin(): Promise<void> {
    await inDesktop((host) =>
      this.#take(host.setOpenAtLogin(!this.openAtLogin), (isOn) => {
        this.openAtLogin = Boolean(isOn);
      }),
    );
  }

  async switchGpu(): Promise<void> {
    await inDesktop((host) =>
      this.#take(host.disableGpu(!this.isDisableGpu), (isOff) => {
        this.isDisableGpu = Boolean(isOff);
      }),
    );
  }

  async #take(answer: Promise<unknown>, apply: (value: unknown) => void): Promise<void> {
    // Drawn before the wait and asked after it, so an answer that no longer counts is dropped.
    const counts = this.#latest.join();
    const value = await answer;
    if (counts()) runInAction(() => apply(value));
  }
}

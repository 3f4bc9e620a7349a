import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Tab } from './engine/tab';
import { folderOf } from './folders';
import { zoomTab } from './tab-zoom';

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

/** How large a page is shown, which its user finds again at the next start. */
export class PageZoom {
  #place = '';
  #isApplied = false;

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

  /** Shows the page as large as it is to be. Each new page begins at its normal size. */
  async apply(tab: Tab): Promise<void> {
    const isZoomed = this.factor !== 1;
    if (!isZoomed && !this.#isApplied) return;
    this.#isApplied = isZoomed;
    await zoomTab(tab, this.factor);
  }
}

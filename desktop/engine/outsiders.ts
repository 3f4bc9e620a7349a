import { siteOf } from './site';

/**
 * Knows which frames within our page show others than their app. Where an app's frame is first led is the app, and where
 * it then arrives may be the login for it.
 */
export class Outsiders {
  /** The sites of each app, by its frame. */
  readonly #homes = new Map<string, Set<string>>();
  readonly #arrived = new Set<string>();
  /** Where the pages outside are, by frame. */
  readonly #outside = new Map<string, string>();

  /** A frame asks for a page, or is answered with it. `app` is the outermost frame around it. Answers whether it is the app's. */
  note(frame: string, app: string, url: string, hasArrived: boolean): boolean {
    const site = siteOf(url);
    const homes = this.#homes.get(app) ?? new Set<string>();
    this.#homes.set(app, homes);
    if (!this.#arrived.has(app)) homes.add(site);
    const isHome = homes.has(site);
    if (!hasArrived) return isHome;
    this.#arrived.add(app);
    if (isHome) this.#outside.delete(frame);
    else this.#outside.set(frame, url);
    return isHome;
  }

  placeOf(frame: string): string | undefined {
    return this.#outside.get(frame);
  }

  forget(frame: string): void {
    for (const known of [this.#homes, this.#arrived, this.#outside]) known.delete(frame);
  }
}

import { siteOf } from './site';

/** Knows which frames within our page show others than their app, which is where its frame was first led. */
export class Outsiders {
  /** The site of each app, by its frame. */
  readonly #homes = new Map<string, string>();
  /** Where the pages outside are, by frame. */
  readonly #outside = new Map<string, string>();

  /** A frame asks for a page, or is answered with it. `app` is the outermost frame around it. Answers whether it is the app's. */
  note(frame: string, app: string, url: string, hasArrived: boolean): boolean {
    const home = this.#homes.get(app) ?? siteOf(url);
    this.#homes.set(app, home);
    const isHome = home === siteOf(url);
    if (hasArrived && isHome) this.#outside.delete(frame);
    else if (hasArrived) this.#outside.set(frame, url);
    return isHome;
  }

  placeOf(frame: string): string | undefined {
    return this.#outside.get(frame);
  }

  forget(frame: string): void {
    for (const known of [this.#homes, this.#outside]) known.delete(frame);
  }
}

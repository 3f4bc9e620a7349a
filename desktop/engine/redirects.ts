import type { Protocol } from './connection';

/**
 * More than ever load at once. Most documents are no downloads, and their entries are never read.
 */
const MOST_KEPT = 200;

/**
 * The addresses through which documents came. Of a download the engine tells the last one alone, and a
 * server that leads elsewhere can put its own words behind the "#".
 */
class Redirects {
  /** Each under its newest request. */
  readonly #ways = new Map<string, string[]>();

  note({ frameId, requestId, redirectedRequestId, ...event }: Protocol.Fetch.requestPausedPayload) {
    const isAnswer = event.responseStatusCode !== undefined || event.responseErrorReason;
    if (event.resourceType !== 'Document' || isAnswer) return;
    const before = `${frameId} ${redirectedRequestId}`;
    const way = this.#ways.get(before) ?? [];
    this.#ways.delete(before);
    const { url, urlFragment = '' } = event.request;
    this.#ways.set(`${frameId} ${requestId}`, [...way, url + urlFragment]);
    const [oldest = ''] = this.#ways.keys();
    if (this.#ways.size > MOST_KEPT) this.#ways.delete(oldest);
  }

  /** From the address that was asked for to the one that gave the file. */
  take({ frameId, url }: Protocol.Browser.downloadWillBeginPayload): string[] {
    for (const [name, way] of this.#ways) {
      if (!name.startsWith(`${frameId} `) || way.at(-1) !== url) continue;
      this.#ways.delete(name);
      return way;
    }
    return [url];
  }
}

export const redirects = new Redirects();

import { type Session, unlessGone } from './connection';
import type { Cookies } from './cookies';
import { siteOf, siteOfAll } from './site';

const CLOSED = { offline: true, latency: 0, downloadThroughput: 0, uploadThroughput: 0 };

/** Other characters would make a pattern of their own. */
const PLAIN = /^[\w.-]+$/;

/**
 * Keeps pages outside from sockets to servers that know the user: the engine shows us no such request, and sends all
 * cookies along.
 */
class Sockets {
  /** Whose servers have set cookies that browsers would leave out. */
  readonly #owners = new Set<string>();
  /** What is closed to them, with the pages outside that are behind it. */
  readonly #closed = new Map<Session, readonly string[]>();

  /** Reads which cookies there are from earlier. */
  async learn(session: Session): Promise<void> {
    const { cookies } = await session.send('Storage.getCookies');
    for (const { domain, sameSite } of cookies) {
      if (sameSite !== 'None') this.#owners.add(siteOf(`https://${domain.replace(/^\./, '')}`));
    }
  }

  note({ url, cookies }: Cookies): void {
    const site = siteOf(url);
    if (this.#owners.has(site) || cookies.every((one) => /; *samesite=none/i.test(one))) return;
    this.#owners.add(site);
    for (const [session, strangers] of this.#closed) this.#close(session, strangers);
  }

  /** What a frame shows from now on has these pages outside behind it, if any. */
  guard(session: Session, strangers: readonly string[]): void {
    if (strangers.length === 0 && !this.#closed.has(session)) return;
    this.#closed.set(session, strangers);
    this.#close(session, strangers);
  }

  #close(session: Session, strangers: readonly string[]): void {
    const own = siteOfAll(strangers);
    const matchedNetworkConditions = [...(strangers.length > 0 ? this.#owners : [])]
      .filter((site) => PLAIN.test(site) && site !== own)
      .map((site) => ({ ...CLOSED, urlPattern: `ws{s}?://{*.}?${site}:*/*` }));
    session
      .send('Network.emulateNetworkConditionsByRule', { matchedNetworkConditions })
      .catch((error) => {
        this.#closed.delete(session);
        unlessGone(error);
      });
  }
}

export const sockets = new Sockets();

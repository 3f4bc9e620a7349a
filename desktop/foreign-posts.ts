import { getDomain } from 'tldts';
import type { Cookies } from './engine/cookies';
import type { Paused } from './engine/frames';

/** Many logins come back by a form of the server that knows the user, and browsers let it bring cookies so new. */
const NEW_MS = 120_000;

/** Whose an address is: servers of one owner may post to each other. */
function siteOf(address: string): string {
  const { hostname } = new URL(address);
  return getDomain(hostname, { allowPrivateDomains: true }) ?? hostname;
}

const nameOf = (url: string, cookie: string) => `${new URL(url).host} ${cookie.split('=')[0]}`;

/**
 * Forms that a page posts to another site. Browsers leave the user's session out of them, or any page could act in his
 * name. Our engine is told to take it everywhere, since it counts an app in our page as a stranger.
 */
export class ForeignPosts {
  /** When cookies came that say nothing of other sites. */
  readonly #times = new Map<string, number>();

  note({ url, cookies }: Cookies): void {
    for (const [name, time] of this.#times) {
      if (Date.now() - time > NEW_MS) this.#times.delete(name);
    }
    for (const cookie of cookies) {
      if (!/; *samesite=/i.test(cookie)) this.#times.set(nameOf(url, cookie), Date.now());
    }
  }

  /** The headers of such a form with what may come along. `around` are the pages in which it opens. */
  async headersFor({ request, resourceType, session }: Paused, around: readonly string[]) {
    const { url, method, headers } = request;
    if (resourceType !== 'Document' || method !== 'POST' || !headers.Cookie) return undefined;
    // Pages can keep their name to themselves.
    const origins = /^http/.test(headers.Origin ?? '') ? [headers.Origin ?? ''] : around;
    if (origins.every((origin) => siteOf(origin) === siteOf(url))) return undefined;
    const { cookies } = await session.send('Network.getCookies', { urls: [url] });
    const isNew = (name: string) => Date.now() - (this.#times.get(nameOf(url, name)) ?? 0) < NEW_MS;
    const Cookie = cookies
      .filter(({ name, sameSite }) => sameSite === 'None' || isNew(name))
      .map(({ name, value }) => `${name}=${value}`)
      .join('; ');
    return Object.entries({ ...headers, Cookie }).map(([name, value]) => ({ name, value }));
  }
}

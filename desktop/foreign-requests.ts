import type { Cookies } from './engine/cookies';
import type { Paused } from './engine/frames';
import { siteOf } from './engine/site';

/** Many logins come back by a form of the server that knows the user, and browsers let it bring cookies so new. */
const NEW_MS = 120_000;

const nameOf = (url: string, cookie: string) => `${new URL(url).host} ${cookie.split('=')[0]}`;

/**
 * What a page sends to another site: forms, and all that its scripts ask for. Browsers leave the user's session out of it,
 * or any page could act in his name. Our engine is told to take it everywhere, since it counts an app in our page as a
 * stranger.
 */
export class ForeignRequests {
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

  /** The headers of such a request with what may come along. `around` are the pages in its frame, and around that. */
  async headersFor({ request, resourceType, session }: Paused, around: readonly string[]) {
    const { url, method, headers } = request;
    const isPage = resourceType === 'Document';
    if (!headers.Cookie || (isPage && method !== 'POST')) return undefined;
    // Pages can keep their name to themselves.
    const isNamed = /^http/.test(headers.Origin ?? '');
    const origins = isNamed ? [headers.Origin ?? ''] : around.slice(0, isPage ? undefined : 1);
    if (origins.every((origin) => siteOf(origin) === siteOf(url))) return undefined;
    const { cookies } = await session.send('Network.getCookies', { urls: [url] });
    const isNew = (name: string) => Date.now() - (this.#times.get(nameOf(url, name)) ?? 0) < NEW_MS;
    const Cookie = cookies
      .filter(({ name, sameSite }) => sameSite === 'None' || (isPage && isNew(name)))
      .map(({ name, value }) => `${name}=${value}`)
      .join('; ');
    return Object.entries({ ...headers, Cookie }).map(([name, value]) => ({ name, value }));
  }
}

import type { Cookies } from './engine/cookies';
import type { Paused, Senders } from './engine/frames';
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

  /** The headers of such a request with what may come along. */
  async headersFor({ request, resourceType, session }: Paused, { makers, strangers }: Senders) {
    const { url, method, headers } = request;
    if (!headers.Cookie) return undefined;
    const isPage = resourceType === 'Document';
    const isForm = isPage && method === 'POST';
    // Pages can keep their name to themselves.
    const named = /^http/.test(headers.Origin ?? '') ? [headers.Origin ?? ''] : makers;
    const senders = isPage && !isForm ? strangers : [...named, ...strangers];
    if (senders.every((sender) => siteOf(sender) === siteOf(url))) return undefined;
    const { cookies } = await session.send('Network.getCookies', { urls: [url] });
    const isNew = (name: string) => Date.now() - (this.#times.get(nameOf(url, name)) ?? 0) < NEW_MS;
    const Cookie = cookies
      .filter(({ name, sameSite }) => sameSite === 'None' || (isForm && isNew(name)))
      .map(({ name, value }) => `${name}=${value}`)
      .join('; ');
    return Object.entries({ ...headers, Cookie }).map(([name, value]) => ({ name, value }));
  }
}

import type { AppTab, Paused } from './engine/frames';
import { NOWHERE, siteOf } from './engine/site';

/** Which of a server's cookies for its own site alone come with a request in a browser's tab. */
function kindsFor({ request, resourceType }: Paused, { pages, within }: AppTab): string[] {
  const { url, method, headers } = request;
  const isPage = resourceType === 'Document';
  const isLink = isPage && method === 'GET';
  const named = /^http/.test(headers.Origin ?? '') ? headers.Origin : undefined;
  const senders = () => {
    // What a page sends while it goes can come after the next one. Many pages tell nobody their whole address.
    if (!isPage) return [...pages, headers.Referer ?? named ?? NOWHERE];
    if (named) return [named];
    // A link within may lead the whole app on.
    return isLink ? [...pages, ...within] : pages;
  };
  if (senders().every((sender) => siteOf(sender) === siteOf(url))) return ['Lax', 'Strict'];
  return isLink ? ['Lax'] : [];
}

/**
 * What a request of an app's own frame lacks. That frame stands for a browser's tab, also where it leads its user to log in.
 * The engine counts such a page as a stranger's, and leaves out what its server wants for its own site alone.
 */
export async function missingCookies(paused: Paused, tab: AppTab): Promise<string[]> {
  const kinds = kindsFor(paused, tab);
  if (kinds.length === 0) return [];
  const urls = [paused.request.url];
  const { cookies } = await paused.session.send('Network.getCookies', { urls });
  return cookies
    .filter(({ sameSite = '' }) => kinds.includes(sameSite))
    .map(({ name, value }) => `${name}=${value}`);
}

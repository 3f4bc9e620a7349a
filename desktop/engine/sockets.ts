import { type Session, unlessGone } from './connection';
import type { Cookies } from './cookies';
import { NOWHERE, siteOf } from './site';

const CLOSED = { offline: true, latency: 0, downloadThroughput: 0, uploadThroughput: 0 };

/** Other characters would make a pattern of their own. */
const PLAIN = /^[\w.-]+$/;

/**
 * Runs in a worker before its own scripts, from its source text. Those could change all that isn't kept here, and must not
 * get at the engine's own sockets again.
 */
function keepSocketsAt(site: string): void {
  const { apply, construct } = Reflect;
  const [Address, Engine, { endsWith }] = [URL, WebSocket, String.prototype];
  const read = (name: string) =>
    Object.getOwnPropertyDescriptor(URL.prototype, name)?.get ?? String;
  const [host, href] = [read('hostname'), read('href')];
  // Without a prototype, to which the worker's scripts could add.
  const traps: ProxyHandler<typeof WebSocket> = Object.assign(Object.create(null), {
    construct(_engine: unknown, values: readonly unknown[], made: typeof WebSocket) {
      const address = new Address(`${values[0]}`, location.href);
      const name = apply(host, address, []);
      if (name !== site && !apply(endsWith, name, [`.${site}`])) throw new Error('SecurityError');
      return construct(Engine, [apply(href, address, []), values[1]], made);
    },
  });
  const Own = new Proxy(Engine, traps);
  Object.assign(Engine.prototype, { constructor: Own });
  Object.assign(globalThis, { WebSocket: Own });
  Reflect.deleteProperty(globalThis, 'WebSocketStream');
}

/** The site of all these pages, if it is one. */
function siteOfAll(pages: readonly string[]): string {
  const [site = '', ...others] = new Set(pages.map(siteOf));
  return others.length > 0 ? '' : site;
}

/**
 * For workers that wait for their start. Those that another worker starts, or that pages share, get past what is closed to
 * their page.
 */
export function guardWorker(worker: Session, strangers: readonly string[]): void {
  const expression = `(${keepSocketsAt})(${JSON.stringify(siteOfAll(strangers))})`;
  worker.send('Runtime.evaluate', { expression }).catch(unlessGone);
}

/**
 * Keeps pages outside from sockets to servers that know the user: the engine shows us no such request, and sends all
 * cookies along.
 */
class Sockets {
  /** Whose servers have set cookies that browsers would leave out. */
  readonly #owners = new Set<string>();
  /** What is closed to them, with the pages outside that are behind it. */
  readonly #closed = new Map<Session, readonly string[]>();
  readonly #outside = new Set<string>();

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
    for (const stranger of strangers) this.#outside.add(siteOf(stranger));
    this.#closed.set(session, strangers);
    this.#close(session, strangers);
  }

  /** A worker that several pages can share. */
  guardShared(worker: Session, maker: string): void {
    if (maker === NOWHERE || this.#outside.has(siteOf(maker))) guardWorker(worker, [maker]);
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

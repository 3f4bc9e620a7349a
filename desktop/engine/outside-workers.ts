import { type Session, unlessGone } from './connection';
import { NOWHERE, siteOf, siteOfAll } from './site';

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

/** Else a worker could show pages that we don't hear of. */
const ANSWER_NOTHING = `if (globalThis.FetchEvent) {
  delete FetchEvent.prototype.respondWith;
  delete InstallEvent.prototype.addRoutes;
}`;

/** The sites to which frames of ours have been led, beyond those of their apps. */
const outside = new Set<string>();

export const noteOutside = (url: string) => outside.add(siteOf(url));

/**
 * For workers that wait for their start. Those that another worker starts, or that pages share, get past what is closed to
 * their page.
 */
export function guardWorker(worker: Session, strangers: readonly string[]): void {
  const expression = `(${keepSocketsAt})(${JSON.stringify(siteOfAll(strangers))})`;
  worker.send('Runtime.evaluate', { expression }).catch(unlessGone);
}

/** For a worker that several pages can share. `maker` is whose it is. */
export function guardShared(worker: Session, maker: string): void {
  if (maker !== NOWHERE && !outside.has(siteOf(maker))) return;
  guardWorker(worker, [maker]);
  worker.send('Runtime.evaluate', { expression: ANSWER_NOTHING }).catch(unlessGone);
}

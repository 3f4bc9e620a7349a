import { type Protocol, type Session, unlessGone } from './connection';
import { NOWHERE, siteOf } from './site';
import { sockets } from './sockets';

/**
 * Runs in a worker before its own scripts, from its source text: keeps its sockets from these sites, until the answered
 * function names others. The worker's scripts could change all that isn't kept here, and must not get at the engine's own
 * sockets again.
 */
function closeSockets(closed: readonly string[]): (next: readonly string[]) => void {
  const { apply, construct } = Reflect;
  const [Address, Engine] = [URL, WebSocket];
  const [{ endsWith }, { some }] = [String.prototype, Array.prototype];
  const read = (name: string) =>
    Object.getOwnPropertyDescriptor(URL.prototype, name)?.get ?? String;
  const [host, href] = [read('hostname'), read('href')];
  let sites = closed;
  // Without a prototype, to which the worker's scripts could add.
  const traps: ProxyHandler<typeof WebSocket> = Object.assign(Object.create(null), {
    construct(_engine: unknown, values: readonly unknown[], made: typeof WebSocket) {
      const address = new Address(`${values[0]}`, location.href);
      const name = apply(host, address, []);
      const isThere = (site: string) => name === site || apply(endsWith, name, [`.${site}`]);
      if (apply(some, sites, [isThere])) throw new Error('SecurityError');
      return construct(Engine, [apply(href, address, []), values[1]], made);
    },
  });
  const Own = new Proxy(Engine, traps);
  Object.assign(Engine.prototype, { constructor: Own });
  Object.assign(globalThis, { WebSocket: Own });
  Reflect.deleteProperty(globalThis, 'WebSocketStream');
  return (next) => {
    sites = next;
  };
}

/** Else a worker could show pages that we don't hear of. All else that these ask for, it may answer. */
const LEAVE_PAGES = `'use strict';
if (globalThis.FetchEvent) {
  const { apply } = Reflect;
  const read = (type, name) => Object.getOwnPropertyDescriptor(type.prototype, name).get;
  const [request, mode] = [read(FetchEvent, 'request'), read(Request, 'mode')];
  const { stopImmediatePropagation } = Event.prototype;
  addEventListener('fetch', (event) => {
    const isPage = apply(mode, apply(request, event, []), []) === 'navigate';
    if (isPage) apply(stopImmediatePropagation, event, []);
  });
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
  let first: Promise<Protocol.Runtime.evaluateReturnValue> | undefined;
  sockets.guard(worker, strangers, async (sites) => {
    if (!first) {
      // In other functions, the engine shows scripts what "this" is.
      const expression = `'use strict'; (${closeSockets})(${JSON.stringify(sites)})`;
      first = worker.send('Runtime.evaluate', { expression });
      return first;
    }
    return worker.send('Runtime.callFunctionOn', {
      objectId: (await first).result.objectId,
      functionDeclaration: 'function (sites) { this(sites); }',
      arguments: [{ value: sites }],
    });
  });
}

/** For a worker that several pages can share. `maker` is whose it is. */
export function guardShared(worker: Session, maker: string): void {
  if (maker !== NOWHERE && !outside.has(siteOf(maker))) return;
  guardWorker(worker, [maker]);
  worker.send('Runtime.evaluate', { expression: LEAVE_PAGES }).catch(unlessGone);
}

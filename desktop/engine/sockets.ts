import { appendFileSync, existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Session, unlessGone } from './connection';
import { profileFolder } from './profile';
import { siteOf, siteOfAll } from './site';

const CLOSED = { offline: true, latency: 0, downloadThroughput: 0, uploadThroughput: 0 };

/** Other characters would make a pattern of their own. */
const PLAIN = /^[\w.-]+$/;

/** Closes a page or worker to these sites, and to no others. */
type Close = (sites: string[]) => Promise<unknown>;

const closePage =
  (session: Session): Close =>
  (sites) => {
    const matchedNetworkConditions = sites
      .filter((site) => PLAIN.test(site))
      .map((site) => ({ ...CLOSED, urlPattern: `ws{s}?://{*.}?${site}:*/*` }));
    return session.send('Network.emulateNetworkConditionsByRule', { matchedNetworkConditions });
  };

/** One site a line. It lies beside the cookies, which outlive a run, too. */
const visitedFile = () => join(profileFolder(), 'Kept', 'Visited');

/**
 * Keeps pages outside from sockets to servers that know the user: the engine shows us no such request, and sends all
 * cookies along.
 */
class Sockets {
  #visited?: Set<string>;
  /** What is closed to them, with the pages outside that are behind it. */
  readonly #guarded = new Map<Session, { strangers: readonly string[]; close: Close }>();

  /**
   * The user has this page before him. Servers that only serve the pages of others don't know him: browsers take no cookies
   * from them but those for all sites.
   */
  noteVisit(url: string): void {
    const site = siteOf(url);
    if (this.#sites.has(site)) return;
    this.#sites.add(site);
    for (const session of this.#guarded.keys()) this.#close(session);
    try {
      appendFileSync(visitedFile(), `${site}\n`);
    } catch (error) {
      console.warn('Could not note a site for the next run:', (error as Error).message);
    }
  }

  /** What a frame or worker does from now on has these pages outside behind it, if any. */
  guard(session: Session, strangers: readonly string[], close = closePage(session)): void {
    if (strangers.length === 0 && !this.#guarded.has(session)) return;
    this.#guarded.set(session, { strangers, close });
    this.#close(session);
  }

  get #sites(): Set<string> {
    const read = () => (existsSync(visitedFile()) ? readFileSync(visitedFile(), 'utf8') : '');
    this.#visited ??= new Set(read().split('\n').filter(Boolean));
    return this.#visited;
  }

  #close(session: Session): void {
    const { strangers = [], close } = this.#guarded.get(session) ?? {};
    const own = siteOfAll(strangers);
    const sites = strangers.length > 0 ? [...this.#sites].filter((site) => site !== own) : [];
    close?.(sites).catch((error) => {
      this.#guarded.delete(session);
      unlessGone(error);
    });
  }
}

export const sockets = new Sockets();

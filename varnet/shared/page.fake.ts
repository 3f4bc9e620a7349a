/*
 * Fills the page's six globals from plain records, so that code which reads them runs in a test
 * without the shell. Records become Maps and the followed ids a Set, while the bus and the Esc
 * stack go both onto the page and back to the caller, who can then emit events or press Esc. The
 * globals are shared state: a second `fakePage` replaces the first, and `clearPage` empties all
 * six.
 */
import { HandleEmitter } from '../main/event/handle-emitter';
import type { CompanyConfig, EscStack, ImStore, MainStore } from './page';
import type { Alias, AppRecord, GroupRecord, UserRecord } from './types';

export interface FakePage {
  login?: Record<string, unknown>;
  users?: Record<string, Partial<UserRecord>>;
  avatars?: Record<string, { id?: string; url?: string }>;
  follows?: string[];
  company?: CompanyConfig;
  codeHighlight?: boolean;
  locaIdxDb?: boolean;
  aliases?: Record<string, Partial<Alias>>;
  apps?: Record<string, Partial<AppRecord>>;
  groups?: Record<string, Partial<GroupRecord>>;
  stickers?: { mid: string; name: string }[];
  action?: MainStore['action'];
  serverTime?: number;
}

/** The Esc stack of the shell, always enabled. `press` does what the key does. */
export class FakeEscStack implements EscStack {
  readonly held: (() => void)[] = [];
  on(close: () => void): void {
    // Dropping it first keeps a function in the list once and moves it to the front: with [b, a]
    // held, `on(a)` gives [a, b].
    this.off(close);
    this.held.unshift(close);
  }
  off(close: () => void): void {
    const at = this.held.indexOf(close);
    // A function that isn't held gives -1, and `splice(-1, 1)` would remove the oldest entry
    // instead.
    if (at >= 0) this.held.splice(at, 1);
  }
  log(): void {}
  press(): void {
    // Calls the newest and leaves it held, so a second press calls it again unless it was released
    // by `off`.
    this.held[0]?.();
  }
}

const map = <Value>(entries: Record<string, Value> = {}) => new Map(Object.entries(entries));

/** Puts the neighbours' globals on the page for a test. Call `clearPage` afterwards. */
export function fakePage(fake: FakePage = {}): { bus: HandleEmitter; esc: FakeEscStack } {
  const bus = new HandleEmitter();
  const esc = new FakeEscStack();
  // Has no `session` and no `computed`, so readers must cope with their absence. Stickers are
  // searched at each call, whereas the Maps are copies of the records' entries made now.
  const im: ImStore = {
    state: { app: { appInfo: map(fake.apps) }, group: { groupInfo: map(fake.groups) } },
    action: {
      emo: { getEmojiItemByMid: (mid) => fake.stickers?.find((item) => item.mid === mid) },
    },
  };
  globalThis.__zxMainStore__ = {
    state: {
      loginInfo: { loginInfo: map(fake.login) },
      userInfo: { userInfo: map(fake.users), avatarInfo: map(fake.avatars) },
      msgTrain: { followUsers: new Set(fake.follows) },
      mainInfo: {
        companyConfig: fake.company,
        codeHighlight: fake.codeHighlight,
        locaIdxDb: fake.locaIdxDb,
      },
    },
    action: fake.action ?? {},
  };
  globalThis.__zxImStore__ = im;
  globalThis.__zxMainAlias__ = map(fake.aliases);
  globalThis.__mainIo__ = { server_time: fake.serverTime ?? 0 };
  globalThis.__mainEvent__ = bus;
  globalThis._zxEscEvent = esc;
  return { bus, esc };
}

export function clearPage(): void {
  globalThis.__zxMainStore__ = undefined;
  globalThis.__zxImStore__ = undefined;
  globalThis.__zxMainAlias__ = undefined;
  globalThis.__mainIo__ = undefined;
  globalThis.__mainEvent__ = undefined;
  globalThis._zxEscEvent = undefined;
}

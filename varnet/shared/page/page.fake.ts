/*
 * Puts a partial copy of the shell's and the messaging module's globals on the page, filled from
 * what a test gives. State is held in Maps built from plain records, while actions and computed
 * members sit behind two layers of proxies that answer for whatever the test left out. The caller
 * gets the same bus and Esc stack that the page holds, to drive the code under test. The globals
 * outlive the test until `clearPage` empties them.
 */
import { HandleEmitter } from '../../main/event/handle-emitter';
import type { MainStore } from '../../main/store';
import type {
  Alias,
  AppRecord,
  CompanyConfig,
  DownloadInfo,
  GroupRecord,
  SessionRecord,
  UserRecord,
} from '../types';
import type { EscStack, ImStore } from './index';
import type { PageBus } from './page-events';

/** Some members of some parts of a store. */
type Some<Parts> = { [Name in keyof Parts]?: Partial<Parts[Name]> };

/** What a test needs of the neighbours. Functions that it doesn't give do nothing. */
export interface FakePage {
  login?: Record<string, unknown>;
  users?: Record<string, Partial<UserRecord>>;
  avatars?: Record<string, { id?: string; url?: string }>;
  follows?: string[];
  /** Of conversations. */
  classes?: { id: string; isShow: number; conversations?: string[] }[];
  company?: CompanyConfig;
  /**
   * Spread after `company`, so a `companyConfig` given here wins.
   */
  mainInfo?: Partial<MainStore['state']['mainInfo']>;
  aliases?: Record<string, Partial<Alias>>;
  /** By file id. */
  downloads?: Record<string, Partial<DownloadInfo>>;
  action?: Some<MainStore['action']>;
  apps?: Record<string, Partial<AppRecord>>;
  groups?: Record<string, Partial<GroupRecord>>;
  sessions?: Record<string, Partial<SessionRecord>>;
  stickers?: { mid: string; name: string }[];
  imComputed?: Some<ImStore['computed']>;
  imAction?: Some<ImStore['action']>;
  /**
   * Spread last over the client's defaults: a `server_time` in it beats `serverTime`, and a
   * `login` replaces the offline one whole.
   */
  io?: Some<NonNullable<typeof globalThis.__mainIo__>>;
  serverTime?: number;
}

/** The Esc stack of the shell, always enabled. `press` does what the key does. */
export class FakeEscStack implements EscStack {
  readonly held: (() => void)[] = [];
  on(close: () => void): void {
    this.off(close);
    this.held.unshift(close);
  }
  off(close: () => void): void {
    const at = this.held.indexOf(close);
    // Without the check, the -1 of an unknown function would make `splice` remove the oldest
    // entry.
    if (at >= 0) this.held.splice(at, 1);
  }
  log(): void {}
  press(): void {
    this.held[0]?.();
  }
}

/**
 * Not logged on, yet `whenLoggedOn` resolves at once, so code that awaits it goes on.
 */
const OFFLINE = { isLoggedOn: false, whenLoggedOn: async () => {} };

const map = (entries: Record<string, unknown> = {}) => new Map(Object.entries(entries));

/**
 * Only null and undefined fall through to the quiet function; a given 0 or false is kept. A
 * missing member is therefore a function even where the real one is a value, so a test whose code
 * reads a computed list has to give that list.
 */
const withQuietRest = (part: object = {}): object =>
  new Proxy(part, { get: (given, name) => Reflect.get(given, name) ?? (() => undefined) });

/**
 * Wraps a part when it is read, and a missing part becomes an empty one: with nothing given,
 * `action.file.getFile()` finds the part `file`, then a quiet function, and returns undefined.
 * Each read makes a new proxy, so parts can't be compared by identity.
 */
const functionsOf = (parts: object = {}): object =>
  new Proxy(parts, { get: (given, name) => withQuietRest(Reflect.get(given, name)) });

/** Puts the neighbours' globals on the page for a test. Call `clearPage` afterwards. */
export function fakePage(fake: FakePage = {}): { bus: PageBus; esc: FakeEscStack } {
  const bus: PageBus = new HandleEmitter();
  const esc = new FakeEscStack();
  // One Map serves both the main store and `__zxMainAlias__`, so a change through either shows in
  // the other.
  const aliasInfo = map(fake.aliases);
  // An `emo` in `imAction` replaces this whole part, and `stickers` then have no effect.
  const emo = {
    getEmojiItemByMid: (mid: string) => fake.stickers?.find((item) => item.mid === mid),
  };
  const globals = {
    __zxMainStore__: {
      state: {
        loginInfo: { loginInfo: map(fake.login) },
        userInfo: { userInfo: map(fake.users), avatarInfo: map(fake.avatars), aliasInfo },
        msgTrain: {
          followUsers: new Set(fake.follows),
          convGroup: { currClsId: null, list: fake.classes ?? [] },
        },
        mainInfo: { companyConfig: fake.company ?? {}, ...fake.mainInfo },
        file: { downloadInfo: map(fake.downloads) },
      },
      action: functionsOf(fake.action),
    },
    __zxMainAlias__: aliasInfo,
    __zxImStore__: {
      state: {
        app: { appInfo: map(fake.apps) },
        group: { groupInfo: map(fake.groups) },
        session: { sessionInfo: map(fake.sessions) },
      },
      computed: functionsOf(fake.imComputed),
      action: functionsOf({ emo, ...fake.imAction }),
    },
    __mainIo__: { server_time: fake.serverTime ?? 0, login: OFFLINE, ...fake.io },
    __mainEvent__: bus,
    _zxEscEvent: esc,
  };
  // Each is the part of its global that tests need.
  Object.assign(globalThis, globals);
  return { bus, esc };
}

/**
 * Has to name every global that `fakePage` assigns, or one test's data would reach the next.
 */
export function clearPage(): void {
  globalThis.__zxMainStore__ = undefined;
  globalThis.__zxImStore__ = undefined;
  globalThis.__zxMainAlias__ = undefined;
  globalThis.__mainIo__ = undefined;
  globalThis.__mainEvent__ = undefined;
  globalThis._zxEscEvent = undefined;
}

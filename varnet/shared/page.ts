/**
 * What the shell and the messaging module put on the page, as far as the shared modules read it.
 * Any of it may be absent: before login, and in pages that show a single part of the client.
 */
import { list, type Rec, record, text } from './read';
import type {
  Alias,
  AppRecord,
  DownloadInfo,
  GroupRecord,
  SessionRecord,
  UserRecord,
} from './types';

/** The reading side of an observable map. */
export interface Lookup<Value> {
  get(key: string): Value | undefined;
  has(key: string): boolean;
}

export interface CompanyConfig {
  fold_conf?: {
    switch?: string | number;
    white_list?: string[];
    oa_channel?: { name?: string; logo_media_id?: string };
  };
  switch_conf?: { emoji_reaction?: unknown };
  corp_conf?: { water_mark?: string | number; water_mark_conf?: { blind?: string } };
}

export interface MainStore {
  state?: {
    loginInfo?: { loginInfo?: Lookup<unknown> };
    userInfo?: {
      userInfo?: Lookup<Partial<UserRecord>>;
      avatarInfo?: Lookup<{ id?: string; url?: string }>;
    };
    msgTrain?: { followUsers?: Pick<Lookup<unknown>, 'has'> };
    mainInfo?: { companyConfig?: CompanyConfig; codeHighlight?: boolean; locaIdxDb?: boolean };
  };
  action?: {
    file?: {
      updateDownloadInfo?(fid: string, progress?: Partial<DownloadInfo> | null): void;
      imgOcrTxt?(url: string): Promise<{ err_code?: unknown; err_msg?: unknown; datas?: unknown }>;
    };
    mainInfo?: {
      openH5AppById?(appId: string, params?: Rec): void;
      setCurrent2Msg?(options?: Rec): void;
      setCurrent2Contact?(options?: Rec): void;
    };
    userInfo?: {
      getUserLogo?(ids: { fuid: string; fid: string }): Promise<{ url?: string } | undefined>;
    };
    loginInfo?: {
      preprocessUrl?(url: string): string;
      refreshToken?(force: boolean): unknown;
    };
  };
}

/** A conversation as its row in the list shows it. */
export type SessionView = Pick<
  SessionRecord,
  'id' | 'type' | 'title' | 'avatar' | 'avatarUrl' | 'mark' | 'isCall' | 'updateTime'
> & {
  flags?: Partial<SessionRecord['flags']>;
  /** Summary of the last message. */
  msgTxt?: string;
};

export interface ImStore {
  state?: {
    app?: { appInfo?: Lookup<Partial<AppRecord>> };
    group?: { groupInfo?: Lookup<Partial<GroupRecord>> };
    session?: { sessionInfo?: Lookup<Partial<SessionRecord>> };
  };
  computed?: {
    session?: {
      /** In the order of the list, folded apps as one. */
      recentAllSessions?: (SessionView | undefined)[];
      getAvatarUrl?(avatar?: string, url?: string, id?: string): string;
    };
  };
  action?: {
    session?: {
      getSessionList?(options: { isIgnoreUc: boolean }): unknown;
      mergeSesInfo?(id: string, fields: Partial<SessionRecord>): void;
      /** Says whether unread messages of a followed person wait in the conversation. */
      setFollowState?(id: string, flag: '0' | '1'): unknown;
    };
    emo?: { getEmojiItemByMid?(mid: string): { mid?: string; name?: string } | undefined };
  };
}

/** The client of the messaging server. */
export interface MainIo {
  server_time?: number;
  contacts?: { GoGetDeptInfo(query: { other_cid: string; dept_ids: string[] }): Promise<Rec> };
}

export interface MainEvent {
  // biome-ignore lint/suspicious/noExplicitAny: listeners take whatever their event carries
  on(name: string, listener: (...args: any[]) => void): void;
  // biome-ignore lint/suspicious/noExplicitAny: as above
  once(name: string, listener: (...args: any[]) => void): void;
  // biome-ignore lint/suspicious/noExplicitAny: as above
  off(name: string, listener?: (...args: any[]) => void): void;
  emit(name: string, ...args: unknown[]): void;
}

export interface EscStack {
  on(close: () => void, position?: 'unshift' | 'push'): void;
  off(close: () => void): void;
  log(name: string): void;
}

declare global {
  var __zxMainStore__: MainStore | undefined;
  var __zxImStore__: ImStore | undefined;
  var __zxMainAlias__: Lookup<Partial<Alias>> | undefined;
  var __mainIo__: MainIo | undefined;
  var __mainEvent__: MainEvent | undefined;
  var _zxEscEvent: EscStack | undefined;
}

/** Loads a script through the page's module loader and resolves with what it published. */
export async function importModule(address: string): Promise<unknown> {
  if (!window.System) throw new Error('This page has no module loader');
  return window.System.import(address);
}

export const mainState = (): NonNullable<MainStore['state']> =>
  globalThis.__zxMainStore__?.state ?? {};

export const mainAction = (): NonNullable<MainStore['action']> =>
  globalThis.__zxMainStore__?.action ?? {};

export const imState = (): NonNullable<ImStore['state']> => globalThis.__zxImStore__?.state ?? {};

export const imAction = (): NonNullable<ImStore['action']> =>
  globalThis.__zxImStore__?.action ?? {};

/** A field of the logged-in session, or an empty text. */
export function loginText(name: string): string {
  const value = mainState().loginInfo?.loginInfo?.get(name);
  return value === undefined || value === null ? '' : String(value);
}

/** The first address that the session holds for a kind of host, or an empty text. */
export function loginAddress(hostType: string): string {
  const hosts = record(mainState().loginInfo?.loginInfo?.get('addrConf'));
  const [first] = list(hosts[hostType]);
  return text(first) ?? text(record(first).address) ?? '';
}

export const companyConfig = (): CompanyConfig => mainState().mainInfo?.companyConfig ?? {};

export const aliasOf = (id: string): Partial<Alias> | undefined =>
  globalThis.__zxMainAlias__?.get(id);

/** Seconds; 0 until the first answer of the server. */
export const serverTime = (): number => globalThis.__mainIo__?.server_time ?? 0;

export const bus = (): MainEvent | undefined => globalThis.__mainEvent__;

/** Makes Esc call `close` while it is the newest that is held; returns the release. */
export function holdEsc(close: () => void, name: string): () => void {
  const stack = globalThis._zxEscEvent;
  stack?.on(close);
  stack?.log(name);
  return () => {
    stack?.off(close);
    stack?.log(name);
  };
}

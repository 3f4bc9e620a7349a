import { guardState } from '../../../shared/state';
import type { CompanyConfig } from '../../../shared/types';
import type { NavItem } from './nav-item';
import { type Preferences, STANDARD } from './preferences';

/** What the current item was opened with; web apps bring their address. */
export interface NavOptions {
  url?: string;
  appid?: string;
  tabappid?: string;
  h5Resso?: boolean;
  timeout?: number;
  heartbeat?: boolean;
  loading?: boolean;
  /** The address comes from the organisation's list of apps, and not from a link. */
  isListed?: boolean;
  token_expire_minutes?: number;
}

/** The user's order of the navigation items, and those moved out of sight with the time of it. */
export interface NavConfs {
  readonly hideConf: Readonly<Record<string, number>>;
  readonly sortArr: readonly string[];
  readonly workbenchPosReseted: boolean;
}

export interface DragMessage {
  messageType: string;
  value: Record<string, unknown>;
}

export const THEMES = [
  { key: 'classical-blue', name: '经典', mode: 'light' },
  { key: 'wathet-blue', name: '浅蔚', mode: 'light' },
  { key: 'elegant-gray', name: '雅灰', mode: 'light' },
  { key: 'phantom-blue', name: '幻蓝', mode: 'light' },
  { key: 'frost-blue', name: '霜蓝', mode: 'light' },
] as const;

export const THEME_MODES = [
  { key: 'light', name: '浅色模式' },
  { key: 'dark', name: '深色模式' },
  { key: 'system', name: '跟随系统' },
] as const;

/** The shell's navigation, the organisation's settings and the look. */
class NavigationState {
  isInactive = false;
  currNav: {
    readonly key: string | null;
    readonly opts: NavOptions;
    /** The item that was open when the page loaded, not one that the user has chosen. */
    readonly isFirst?: boolean;
  } = { key: null, opts: {} };
  mainNavs: readonly NavItem[] = [];
  centerNavs: readonly NavItem[] = [];
  bottomNavs: readonly NavItem[] = [];
  navConfs: NavConfs = { hideConf: {}, sortArr: [], workbenchPosReseted: false };
  dragNavKey: string | null = null;
  h5appTransParams: Readonly<Record<string, Record<string, unknown>>> = {};
  searchView: boolean | string = false;
  companyConfig: CompanyConfig & Record<string, unknown> = {};
  badWords: readonly string[] = [];
  badWordsRegExp: RegExp | null = null;
  hotkeysConf: Readonly<Record<string, string>> = {};
  dragMsgData: DragMessage | null = null;

  readonly themesArr = THEMES;
  themeKey = 'classical-blue';
  readonly themeModes = THEME_MODES;
  themeMode = 'system';
}

export type MainInfoState = NavigationState & Preferences;

export const mainInfoState = (): MainInfoState =>
  guardState({ ...new NavigationState(), ...STANDARD });

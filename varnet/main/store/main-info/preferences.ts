import settings from '../../../../settings.json';
import { local } from '../../../shared/storage';

/** Kept in local storage under their own names; the value is what holds while nothing is stored. */
export const SWITCHES = {
  mixedMsgAddBr: true,
  imgDisOriginal: false,
  longTxtMsg2file: true,
  emojiReplyShowNum: false,
  multiSaveMixed: false,
  multiSaveCombine: false,
  codeHighlight: false,
  msgHeightLimit: false,
  msgAutoFold: true,
  msgFoldTxt: true,
  stickMsgBg: false,
  showSelfScreen: false,
  dbclkSelQuote: false,
  locaIdxDb: true,
  urlCnChars: false,
  dbclkMsgNavOpenSes: false,
  escCloseMainWin: true,
  vantryRedDot: false,
  showNavName: true,
  navsUnfolded: false,
};

export type Switch = keyof typeof SWITCHES;

export interface SearchConf {
  outerEnabled: boolean;
  outerName: string;
  outerUrl: string;
  innerEnabled: boolean;
  /** What the preferences screen holds while the user types; never stored. */
  onameTmp?: string;
  ourlTmp?: string;
}

type Preferences = typeof SWITCHES & {
  sesLimit: number;
  hisMsgsMaxLen: number;
  searchConf: SearchConf;
};

export const DEFAULT_SES_LIMIT = 300;
const DEFAULT_HISTORY = 120;

export const DEFAULT_SEARCH: SearchConf = {
  outerEnabled: true,
  outerName: settings.searchEngine.name,
  outerUrl: settings.searchEngine.url,
  innerEnabled: true,
};

function readSwitch(name: Switch): boolean {
  if (name === 'longTxtMsg2file' && typeof File === 'undefined') return false;
  const stored = local.get(name);
  return stored === null ? SWITCHES[name] : Boolean(stored);
}

function readNumber(name: string, fallback: number): number {
  const stored = local.get(name);
  if (stored === null || stored === '') return fallback;
  const number = Number(stored);
  return Number.isNaN(number) ? fallback : number;
}

export function readPreferences(): Preferences {
  const names = Object.keys(SWITCHES) as Switch[];
  const switches = Object.fromEntries(names.map((name) => [name, readSwitch(name)]));
  return {
    ...(switches as typeof SWITCHES),
    sesLimit: readNumber('sesLimit', DEFAULT_SES_LIMIT),
    hisMsgsMaxLen: readNumber('hisMsgsMaxLen', DEFAULT_HISTORY),
    searchConf: local.get<SearchConf>('searchConf') ?? { ...DEFAULT_SEARCH },
  };
}

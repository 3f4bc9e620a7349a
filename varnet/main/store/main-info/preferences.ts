/*
 * Defines the user's preferences, their standard values and how they are read back from local
 * storage. The table of switches is the source for the type of their names, for the standard
 * values and for the list that is read. A switch added there is therefore read without further
 * code.
 */
import settings from '../../../../settings.json';
import { local } from '../../../shared/page/storage';

const SWITCHES = {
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

export type Preferences = typeof SWITCHES & {
  sesLimit: number;
  hisMsgsMaxLen: number;
  searchConf: SearchConf;
};

/** What holds while nothing is kept in local storage, where each has its own name. */
export const STANDARD: Preferences = {
  ...SWITCHES,
  sesLimit: 300,
  hisMsgsMaxLen: 120,
  searchConf: {
    outerEnabled: true,
    outerName: settings.searchEngine.name,
    outerUrl: settings.searchEngine.url,
    innerEnabled: true,
  },
};

/**
 * Only null means that nothing is stored, so a stored false wins over a standard true. Turning
 * long texts into files needs the File constructor; without it the switch is off, whatever is
 * stored.
 */
function readSwitch(name: Switch): boolean {
  if (name === 'longTxtMsg2file' && typeof File === 'undefined') return false;
  const stored = local.get(name);
  return stored === null ? SWITCHES[name] : Boolean(stored);
}

function readNumber(name: 'sesLimit' | 'hisMsgsMaxLen'): number {
  const stored = local.get(name);
  // Number('') is 0, so an empty entry would become a limit of 0 without this check. A stored 0 is
  // kept, and text such as 'abc' gives the standard.
  if (stored === null || stored === '') return STANDARD[name];
  const number = Number(stored);
  return Number.isNaN(number) ? STANDARD[name] : number;
}

/**
 * The search settings are taken whole or not at all: a stored record is not filled up from the
 * standard one.
 */
export function readPreferences(): Preferences {
  const names = Object.keys(SWITCHES) as Switch[];
  const switches = Object.fromEntries(names.map((name) => [name, readSwitch(name)]));
  return {
    ...(switches as typeof SWITCHES),
    sesLimit: readNumber('sesLimit'),
    hisMsgsMaxLen: readNumber('hisMsgsMaxLen'),
    searchConf: local.get<SearchConf>('searchConf') ?? STANDARD.searchConf,
  };
}

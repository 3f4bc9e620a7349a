/** The page's list of what Esc closes, newest first. */
interface EscStack {
  on(close: () => void): void;
  off(close: () => void): void;
  log(name: string): void;
}

interface HostPage {
  _zxEscEvent?: EscStack;
  _zxLang?: { Language?: string; data?: Record<string, unknown> };
  /** A debug switch: overlays appear and go at once. */
  _wvq_close_anim?: unknown;
  /** Draws the watermark that was mounted last with another pen. */
  _setWatermarkColorByRgba?: (color?: string, fontSize?: string, cell?: number) => void;
  /** The name that the user gave somebody. */
  __getAliasById?: (uid?: string) => string | undefined;
  __zxMainStore__?: {
    action?: { userInfo?: { getUserLogo?(face: Face): Promise<{ url?: string } | undefined> } };
  };
}

interface Face {
  /** The user, and the file of his picture. */
  fuid: string;
  fid: string;
}

/** What the kit shares with the hosting page. It works without any of it. */
export const page: HostPage & typeof globalThis = globalThis;

/** A word of the page's language pack, since the kit has none of its own. */
export function pageWord(group: string, key: string, standard: string): string {
  const words = page._zxLang?.data?.[group];
  const word = words instanceof Object ? Reflect.get(words, key) : undefined;
  return typeof word === 'string' && word ? word : standard;
}

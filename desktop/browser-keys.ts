import { system } from './system';

/**
 * Keys that mean something to the browser around a page, and nothing in a client of its own: printing,
 * bookmarks, other windows, the way back. A pattern over the spelling that pages report.
 */
export function browserKeys(): string {
  const main = system.isMac ? 'meta' : 'ctrl';
  return [
    // Alt+F4 is the system's, and Shift+F10 asks the page for its context menu.
    String.raw`(?!(?:alt\+f4|shift\+f10)$)(?:\w+\+)*f\d+`,
    String.raw`${main}\+[defghjklnopst]`,
    // Without those that undo, paste or begin a sign.
    String.raw`${main}\+shift\+(?:[a-tw-y]|delete)`,
    String.raw`alt\+(?:arrowleft|arrowright|home|[def])`,
    String.raw`shift\+escape`,
  ]
    .map((pattern) => `^${pattern}$`)
    .join('|');
}

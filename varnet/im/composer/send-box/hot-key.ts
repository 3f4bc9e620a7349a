/*
 * Keeps the user's choice of the keys that send in local storage, and words it for the menu and
 * the hint. Names and choices depend on whether the host has Mac keys.
 */
import { hasMacKeys } from '../../../shared/host/mac-keys';
import { getText } from '../../../shared/lang';
import { local } from '../../../shared/page/storage';

/** What sends together with Enter; nothing for Enter alone. */
export type SendHotKey = typeof CONTROL | typeof COMMAND | null;

export const CONTROL = 1;
export const COMMAND = 2;

const STORED_AS = 'msgSendHotKey';

export function loadHotKey(): SendHotKey {
  // Anything other than 1 or 2, a missing entry included, counts as Enter alone.
  const stored = local.get(STORED_AS);
  return stored === CONTROL || stored === COMMAND ? stored : null;
}

export const storeHotKey = (key: SendHotKey): void => local.set(STORED_AS, key);

const control = (): string => (hasMacKeys() ? 'Control' : 'Ctrl');

export const hotKeyName = (key: SendHotKey): string =>
  key === null ? 'Enter' : `${key === CONTROL ? control() : 'Cmd'}+Enter`;

export const hotKeys = (): SendHotKey[] =>
  hasMacKeys() ? [null, CONTROL, COMMAND] : [null, CONTROL];

/** Which keys begin a new line, and which send. */
export function hotKeyHint(key: SendHotKey): string {
  // The sending key can't also break the line. Without Mac keys, `CONTROL` gives
  // 'Shift+Enter/Enter' for a new line, and `null` gives 'Shift/Ctrl+Enter'.
  const others = key === CONTROL ? 'Shift' : `Shift/${control()}`;
  const lineKeys = `${others}+Enter${key === null ? '' : '/Enter'}`;
  return getText('sendBox.hint', '$0换行，$1发送', [lineKeys, hotKeyName(key)]);
}

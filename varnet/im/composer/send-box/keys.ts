import { goToCall } from '../../meeting/window/call-buttons';
import type { MentionMenu } from '../../members/mention-menu';
import { isMenuKey } from '../../members/mention-menu/menu';
import { store } from '../../store';
import { COMMAND, CONTROL, type SendHotKey } from './hot-key';

interface Keyboard {
  hotKey: SendHotKey;
  /** Files wait to be sent, and nothing is written meanwhile. */
  isBlocked: boolean;
  /** The menu of members; null outside of groups. */
  menu: MentionMenu | null;
  /** Brings the menu up to the last letter. */
  followNow(): void;
  submit(): void;
}

const TO_OTHERS = new Set(['ArrowUp', 'ArrowDown']);

/** In an empty editor the arrow keys lead to the conversations above and below. */
const leaves = ({ key, keyCode }: KeyboardEvent): boolean =>
  (!TO_OTHERS.has(key) || Boolean(window._msgInputCom?.isEmpty())) &&
  store.action.session.switchCurrentByKeyCode(keyCode);

const insert = (text: string): void => void window._msgInputCom?.insertText(text);

function onEnter(event: KeyboardEvent, { hotKey, menu, submit }: Keyboard): void {
  const { shiftKey, altKey, ctrlKey, metaKey } = event;
  const isPlain = !shiftKey && !altKey && !ctrlKey && !metaKey;
  const sends = () => {
    if (shiftKey || altKey) return false;
    if (ctrlKey) return hotKey === CONTROL;
    return metaKey ? hotKey === COMMAND : hotKey === null;
  };
  if (isPlain && menu?.isVisible) menu.onEnter();
  else if (!sends()) insert('\n');
  // Who holds the key down sends once.
  else if (!event.repeat) submit();
}

/** Answers whether the key has done something here. */
function handle(event: KeyboardEvent, keyboard: Keyboard): boolean {
  const { key, keyCode, code, shiftKey, altKey, ctrlKey, metaKey } = event;
  const editor = window._msgInputCom;
  const isCommand = (ctrlKey || metaKey) && !altKey;
  const letter = key.toLowerCase();
  // Esc still closes what blocks it.
  if (keyboard.isBlocked) return key !== 'Escape';
  if (key === 'Enter') onEnter(event, keyboard);
  else if (key === 'Tab' && !shiftKey && !isCommand && !altKey) insert('\t');
  // It leaves the editor, where Tab alone is a letter.
  else if (key === 'Tab' && shiftKey) return goToCall();
  else if (isCommand && letter === 'z') shiftKey ? editor?.redo() : editor?.undo();
  else if (isCommand && letter === 'y') editor?.redo();
  else if (altKey && code === 'KeyS' && window._zx_funs?.isWindows) keyboard.submit();
  else return keyboard.menu?.cmdByKeyCode(keyCode) || leaves(event);
  return true;
}

export function onEditorKey(event: KeyboardEvent, keyboard: Keyboard): void {
  if (isMenuKey(event.key)) keyboard.followNow();
  if (!handle(event, keyboard)) return;
  event.preventDefault();
  event.stopPropagation();
}

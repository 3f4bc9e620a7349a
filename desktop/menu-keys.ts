import { Menu, type MenuItem } from './menu';
import { system } from './system';

const MODIFIERS: Record<string, () => string> = {
  cmdorctrl: () => (system.isMac ? 'meta' : 'ctrl'),
  commandorcontrol: () => (system.isMac ? 'meta' : 'ctrl'),
  cmd: () => 'meta',
  command: () => 'meta',
  super: () => 'meta',
  meta: () => 'meta',
  ctrl: () => 'ctrl',
  control: () => 'ctrl',
  alt: () => 'alt',
  option: () => 'alt',
  shift: () => 'shift',
};

/** The engine sees to these by itself, wherever the focus is. */
const EDITING = new Set([
  'undo',
  'redo',
  'cut',
  'copy',
  'paste',
  'pasteAndMatchStyle',
  'delete',
  'selectAll',
]);

/** One spelling of a key combination, as pages report it: "alt+ctrl+i". */
function spell(accelerator: string): string {
  const parts = accelerator.toLowerCase().split('+');
  const key = parts.pop() ?? '';
  const modifiers = parts.map((part) => MODIFIERS[part]?.() ?? part).sort();
  return [...modifiers, key === 'plus' ? '+' : key].join('+');
}

function collect(
  menu: Menu | null | undefined,
  found: Map<string, MenuItem>,
): Map<string, MenuItem> {
  for (const item of menu?.items ?? []) {
    const isOurs = item.accelerator && !EDITING.has(item.role ?? '');
    if (isOurs) found.set(spell(item.accelerator ?? ''), item);
    collect(item.submenu, found);
  }
  return found;
}

/** The application menu's entries by the keys that run them, hidden entries too. */
export const menuKeys = (): Map<string, MenuItem> => collect(Menu.getApplicationMenu(), new Map());

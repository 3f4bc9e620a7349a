/*
 * Binds system-wide keys to operations of the bridge and remembers the user's choice. A table of
 * operation names and keys is built once from the defaults and the stored settings; _initHotkeys
 * registers it at the start, and setHotkeysConf changes the registration, the table and the
 * settings together.
 */
import { app, globalShortcut } from 'electron';
import type { MainLogic } from '../../main-logic';
import { system } from '../../system';
import { fields, text } from '../util/read';
import { operations, type Sent } from './operations';

/** Names of operations with the keys that run them from anywhere in the system. */
type Hotkeys = Record<string, string>;

export function hotkeyOperations(main: MainLogic) {
  let hotkeys: Hotkeys | undefined;

  const defHotkeys = (): Hotkeys => ({
    openScreenShot: system.isMac ? 'Control+Command+X' : 'Control+Alt+X',
  });

  return operations({
    getHotkeysConf(): Hotkeys {
      // Stored keys win over the defaults. A stored empty string wins too, so keys the user has
      // removed stay removed after a restart.
      hotkeys ??= { ...defHotkeys(), ...readHotkeys(main.localSetting.get('hotkeys')) };
      return hotkeys;
    },

    setHotkeysConf(data: Sent<{ funName: string; keys: string }>): boolean {
      const { funName, keys } = fields(data);
      const target = text(funName);
      const wanted = text(keys);
      if (!isOperation(main, target)) return false;
      const table = main.bridge.getHotkeysConf();
      const before = table[target];
      // Keys that already work for this operation are left alone instead of being registered a
      // second time.
      if (wanted && wanted === before && globalShortcut.isRegistered(wanted)) return true;
      // The new keys are bound before the old ones are released, so a refusal leaves the old ones
      // working and the table unchanged.
      if (wanted && !bind(main, target, wanted)) return false;
      if (before && before !== wanted) globalShortcut.unregister(before);
      table[target] = wanted;
      main.localSetting.set('hotkeys', table);
      return true;
    },

    async _initHotkeys(): Promise<void> {
      // Electron allows global shortcuts only once the application is ready.
      await app.whenReady();
      for (const [target, keys] of Object.entries(main.bridge.getHotkeysConf())) {
        if (keys && isOperation(main, target)) bind(main, target, keys);
      }
    },
  });
}

function readHotkeys(stored: unknown): Hotkeys {
  return Object.fromEntries(
    Object.entries(fields(stored)).map(([target, keys]) => [target, text(keys)]),
  );
}

function isOperation(main: MainLogic, name: string): name is keyof MainLogic['bridge'] {
  // Own names only, so an inherited one such as toString cannot be bound.
  return Object.hasOwn(main.bridge, name);
}

/** False when the keys belong to another program, or are none. */
function bind(main: MainLogic, target: keyof MainLogic['bridge'], keys: string): boolean {
  // The operation is looked up at each press, not when the keys are bound.
  const run = () => void (main.bridge[target] as () => unknown)();
  try {
    return globalShortcut.register(keys, run);
  } catch {
    return false;
  }
}

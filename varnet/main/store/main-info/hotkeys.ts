/*
 * Loads the hotkeys from the desktop host into the state and saves changes there first, so that
 * the state takes a new key only once the host has accepted it.
 */
import { action, runInAction } from 'mobx';
import { toast } from '../../../shared/widgets/toast';
import { inDesktop } from '../../desktop';
import type { MainInfoState } from './state';

/** The keys that reach the client from other programs; the host keeps them. */
export const hotkeys = (state: MainInfoState) => ({
  loadHotkeys: async (): Promise<void> => {
    const conf = await inDesktop((host) => host.getHotkeysConf());
    if (!conf || typeof conf !== 'object') return;
    // An action ends at its first await, so the change after it needs one of its own.
    runInAction(() => {
      state.hotkeysConf = { ...(conf as Record<string, string>) };
    });
  },

  setHotkeys: action(
    '设置并保存热键',
    async (funName: string, keys: string, failure = '快捷键设置失败'): Promise<boolean> => {
      const isSet = Boolean(await inDesktop((host) => host.setHotkeysConf({ funName, keys })));
      if (isSet) {
        runInAction(() => {
          state.hotkeysConf = { ...state.hotkeysConf, [funName]: keys };
        });
      } else {
        // The state keeps the old keys, and the caller learns of the failure by false.
        toast.error({ content: failure, duration: 3 });
      }
      return isSet;
    },
  ),
});

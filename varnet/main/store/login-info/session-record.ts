/*
 * Wraps the login state's map in actions that clear it, merge fields into it and note why the
 * session ended.
 */
import { action } from 'mobx';
import { inDesktop } from '../../desktop';
import type { Kick, LoginInfoState } from './state';

/** The session as a record by field name, and why it ended. */
export function sessionRecord(state: LoginInfoState) {
  const { loginInfo } = state;

  const init = action('数据初始化', () => loginInfo.clear());

  const update = action('更新login数据', (values?: Record<string, unknown>) => {
    // Merges: fields that aren't in `values` keep what they had, and a call without values changes
    // nothing.
    for (const [key, value] of Object.entries(values ?? {})) loginInfo.set(key, value);
  });

  return {
    init,
    destroy: action('销毁', init),
    update,

    setKick: action('设置强T下线', (kick: Kick | false) => {
      state.kick = kick;
    }),

    chooseDownloadPath: action('选择并设置下载文件存储目录', async () => {
      const uid = loginInfo.get('uid');
      const downloadPath = await inDesktop((host) => host.chooseDownloadPath(uid));
      // No chosen path means that the former one stays.
      if (downloadPath) update({ downloadPath });
    }),
  };
}

export type SessionRecord = ReturnType<typeof sessionRecord>;

import { action, runInAction } from 'mobx';
import { type Rec, record, text } from '../../../shared/values/read';
import { io } from '../../io';
import type { LoginInfoState } from '../login-info';
import { Batch } from './batch';
import type { PeopleActions } from './people';
import type { UserInfoState } from './state';

const DELAY = 300;

/** Where people's pictures lie. */
export function avatars(
  { avatarInfo, userInfo }: UserInfoState,
  { loginInfo }: LoginInfoState,
  { learn }: Pick<PeopleActions, 'learn'>,
) {
  const batch = new Batch<Rec>(DELAY, (fids) => io.user.GoGetUserAvatarUrls({ fids }));
  const asked = new Map<string, Promise<string>>();

  function askAddress(fid: string): Promise<string> {
    const pending = asked.get(fid);
    if (pending) return pending;
    const url = batch.add([fid]).then((answer) => {
      asked.delete(fid);
      return text(record(answer.datas)[fid]) ?? '';
    });
    asked.set(fid, url);
    return url;
  }

  const setAvatar = action(
    '存储用户头像',
    ({ key, data }: { key: string; data: { id: string; url: string } }) => {
      avatarInfo.set(key, data);
    },
  );

  return {
    setAvatar,

    getUserLogo: action(
      '获取用户头像',
      async ({ fuid, fid }: { fuid: string; fid: string }): Promise<{ url: string }> => {
        const known = avatarInfo.get(fid);
        if (known) return { url: known.url };
        const url = userInfo.get(fuid)?.avatarUrl || (await askAddress(fid));
        if (url) setAvatar({ key: fid, data: { id: fuid, url } });
        return { url };
      },
    ),

    uploadAvatar: action('上传用户头像', async (file: File) => {
      const answer = await io.user.GoUploadAvatar({ file });
      const [fid, url] = [text(answer.fid), text(answer.url)];
      if (fid && url) {
        runInAction(() => {
          loginInfo.set('avatarId', fid);
          loginInfo.set('avatarUrl', url);
          learn(text(loginInfo.get('uid')) ?? '', { avatar: fid, avatarId: fid, avatarUrl: url });
        });
      }
      return answer;
    }),
  };
}

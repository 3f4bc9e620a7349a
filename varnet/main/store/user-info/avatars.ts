/*
 * Finds the address of a person's picture and uploads the user's own. getUserLogo tries the stored
 * addresses, then the person's record, and at last askAddress, which gathers file ids into a
 * batch. Whoever asks there waits on a promise in the waiting map until take finds an answer for
 * the file; files left unanswered are handed to pictures, whose answers run through take too. An
 * upload ends in the login info and, through learn, in the user's own record.
 */
import { action, runInAction } from 'mobx';
import { changes } from '../../../shared/answers/changes';
import { missing } from '../../../shared/answers/missing';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { io } from '../../io';
import type { LoginInfoState } from '../login-info';
import { Batch } from './batch';
import type { PeopleActions } from './people';
import type { UserInfoState } from './state';

const DELAY = 300;

const PICTURE = ['uid', 'avatar'];
/** The scene that shows of people only what they look like. */
const SCENE = 'tree_ferrow';

/** Where people's pictures lie. */
export function avatars(
  { avatarInfo, userInfo }: UserInfoState,
  { loginInfo }: LoginInfoState,
  { learn }: Pick<PeopleActions, 'learn'>,
) {
  const batch = new Batch<Rec>(DELAY, (fids) => io.user.GoGetUserAvatarUrls({ fids }));
  /** Those who wait for an address, by file id. */
  const waiting = new Map<string, { url: Promise<string>; resolve: (url: string) => void }>();
  const change = changes();

  /** Hands out what an answer tells. Answers the pictures of which the server has said nothing. */
  function take(fids: readonly string[], { datas, unanswered }: Rec): string[] {
    // Ids listed here keep their entry in waiting and are returned as open. An id that is neither
    // listed nor given an address counts as answered, with an empty address.
    const open = list(unanswered);
    for (const fid of fids) {
      if (open.includes(fid)) continue;
      waiting.get(fid)?.resolve(text(record(datas)[fid]) ?? '');
      waiting.delete(fid);
    }
    return fids.filter((fid) => open.includes(fid));
  }
  const pictures = missing('pictures', async (fids) =>
    take(fids, await io.user.GoGetUserAvatarUrls({ fids })),
  );

  /** Settles once the server has answered. */
  function askAddress(fid: string): Promise<string> {
    const known = waiting.get(fid);
    // A second caller for the same file shares the promise of the first and adds nothing to the
    // batch.
    if (known) {
      pictures.see(fid);
      return known.url;
    }
    // The executor of a promise runs at once, so the real resolve has replaced this placeholder
    // before the entry is stored.
    let resolve = (_: string): void => {};
    const url = new Promise<string>((done) => {
      resolve = done;
    });
    waiting.set(fid, { url, resolve });
    // The batch answers for many files at once, so each caller takes out just its own id.
    void batch.add([fid]).then((answer) => pictures.add(...take([fid], answer)));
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
    forgetPictures: (): void => waiting.clear(),

    getUserLogo: action(
      '获取用户头像',
      async ({ fuid, fid }: { fuid: string; fid: string }): Promise<{ url: string }> => {
        const known = avatarInfo.get(fid);
        if (known) return { url: known.url };
        // An empty address in the record counts as none and leads to the server.
        const url = userInfo.get(fuid)?.avatarUrl || (await askAddress(fid));
        // An empty address isn't stored, so the next call looks again.
        if (url) setAvatar({ key: fid, data: { id: fuid, url } });
        return { url };
      },
    ),

    uploadAvatar: action('上传用户头像', async (file: File) => {
      const uid = text(loginInfo.get('uid')) ?? '';
      let before: string | undefined;
      const upload = (): Promise<Rec> => {
        // Read when the upload starts, not when it was asked for, because isDone takes a file id
        // other than this one as proof that the picture has changed.
        before = text(loginInfo.get('avatarId'));
        return io.user.GoUploadAvatar({ file });
      };
      const answer = await change(uid, upload, {
        ask: () => io.user.GoGetUserInfo({ uids: [uid], mask: PICTURE, sceneName: SCENE }),
        isDone({ users }) {
          const [own] = list(users).map(record);
          const fid = text(own?.avatar);
          const url = text(own?.avatar_url) || `${text(loginInfo.get('imgUrlPrefix'))}${fid}`;
          // Gives the new file id and its address in place of a bare true: the same two fields are
          // read from the answer below.
          return Boolean(fid) && fid !== before && { fid, url };
        },
      });
      const [fid, url] = [text(answer.fid), text(answer.url)];
      if (fid && url) {
        // After an await the code is outside the surrounding action, so the changes need one of
        // their own. learn, unlike update, also marks the fields as news, which keeps a lookup
        // still on its way from bringing back the old picture.
        runInAction(() => {
          loginInfo.set('avatarId', fid);
          loginInfo.set('avatarUrl', url);
          learn(uid, { avatar: fid, avatarId: fid, avatarUrl: url });
        });
      }
      return answer;
    }),
  };
}

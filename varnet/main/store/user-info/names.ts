import { action, runInAction } from 'mobx';
import { list, type Rec, record, shortText, text } from '../../../shared/values/read';
import { io } from '../../io';
import type { PeopleActions, User } from './people';
import { mirrorNames } from './session-mirror';
import type { UserInfoState } from './state';

/** The scene that asks for nothing beside the records of people. */
const SCENE = 'contacts_ferrow';

/**
 * Whether only the name and picture are known. All other records tell whether the person still
 * works here.
 */
export const isBrief = ({ isIdleUser }: User): boolean => isIdleUser === undefined;

/**
 * Asks for names and pictures only. The request is small, because thousands of clients see the same
 * stranger's message at once. All other fields stay as they are.
 */
export function names(
  { userInfo }: UserInfoState,
  { update, markNews }: Pick<PeopleActions, 'update' | 'markNews'>,
) {
  function keep(found: Rec, newsOf: ReturnType<typeof markNews>): void {
    const uid = text(found.uid) ?? '';
    const isOld = newsOf(uid);
    const known = userInfo.get(uid);
    const name = isOld('name') ? known?.name : shortText(found.name);
    const avatar = (!isOld('avatar') && text(found.avatar)) || known?.avatar || '';
    if (!uid || !name) return;
    // A known address still shows the old picture.
    const avatarUrl = (avatar === known?.avatar && known.avatarUrl) || '';
    const data = { name, avatar, avatarId: avatar, avatarUrl };
    update({ uid, data });
    mirrorNames(uid, data);
  }

  return {
    getNames: action('获取用户名称和头像', async (uids: string[]): Promise<Rec> => {
      const newsOf = markNews();
      const answer: Rec = await io.user.GoGetUserInfo({
        uids,
        mask: ['uid', 'name', 'avatar'],
        sceneName: SCENE,
      });
      // A failed answer has no users.
      runInAction(() => {
        for (const user of list(answer.users).map(record)) keep(user, newsOf);
      });
      return answer;
    }),
  };
}

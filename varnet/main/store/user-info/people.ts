import { action } from 'mobx';
import { freshAnswers } from '../../../shared/answers/fresh-answers';
import { pageDatabase } from '../../../shared/page-db';
import { bucketOf } from '../../../shared/page-db/buckets';
import { recordSnapshot } from '../../../shared/page-db/records';
import { userInfoFormat } from '../../../shared/records';
import { patch } from '../../../shared/state';
import type { UserRecord } from '../../../shared/types';
import type { UserInfoState } from './state';

export type User = Partial<UserRecord> & { reqTs?: number };

interface Entry {
  uid?: string;
  key?: string;
  data: User;
}

/** Some answers leave these out, which says nothing about the person. */
const KEPT_WHEN_EMPTY: readonly string[] = [
  'cid',
  'name',
  'account',
  'avatar',
  'avatarId',
  'department',
  'deptPos',
] satisfies (keyof User)[];

const hasLength = (value: unknown): boolean =>
  (typeof value === 'string' || Array.isArray(value)) && value.length > 0;

/** The fields of a newer record that may replace those of the stored one. */
const replacingFields = (data: User): User =>
  Object.fromEntries(
    Object.entries(data).filter(
      ([name, value]) => !KEPT_WHEN_EMPTY.includes(name) || hasLength(value),
    ),
  );

/** Addresses of pictures run out. */
const kept = ({ reqTs: _, avatarUrl: __, ...user }: User): User => user;

/** The records of people, and their copy in the page database. */
export function people({ userInfo }: UserInfoState) {
  const snapshot = recordSnapshot<User>(userInfo, {
    prefix: 'user_info_',
    delay: pageDatabase().usStoreSetDelay,
    labels: ['UserInfo 处理', 'UserInfo Save'],
    idField: 'uid',
    model: userInfoFormat({}),
    kept,
  });

  const update = action('更新数据', ({ uid, key, data }: Entry): void => {
    const id = uid || key;
    if (!id) return;
    if (userInfo.has(id)) patch(userInfo, id, replacingFields(data));
    else userInfo.set(id, { ...data, uid: id });
  });

  const news = freshAnswers();

  return {
    update,
    /** Which fields of a person have changed since, other than by a lookup. */
    newsOf: news.since,
    markNews: news.mark,
    /**
     * Takes news about a person from a message or from the user himself. It is newer than the
     * answers to lookups that are still on their way.
     */
    learn: action((uid: string, data: User): void => {
      news.onNews(Object.keys(data), uid);
      update({ uid, data });
    }),
    add: action('添加用户信息', (entry: Entry) => update(entry)),
    get: action('获取用户信息', (uid: string) => userInfo.get(uid)),
    getIdxDbUserData: (): Promise<void> => snapshot.restart(),
    setIdxDbUserData: (): void => {
      for (const id of userInfo.keys()) snapshot.changed(bucketOf(id));
    },
    idxDbReady: (): Promise<void> => snapshot.ready(),
  };
}

export type PeopleActions = ReturnType<typeof people>;

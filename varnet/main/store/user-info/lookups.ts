import { pick, pickBy } from 'lodash-es';
import { action } from 'mobx';
import { isLost } from '../../../shared/answers/answer';
import type { IsOld } from '../../../shared/answers/fresh-answers';
import { missing } from '../../../shared/answers/missing';
import { userInfoFormat } from '../../../shared/records';
import { getCurrTs } from '../../../shared/shared-utils';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { isResSuccess } from '../../../shared/widgets/request-tip';
import { io } from '../../io';
import type { LoginInfoState } from '../login-info';
import { Batch } from './batch';
import { isBrief } from './names';
import type { PeopleActions, User } from './people';
import { mirrorToSession } from './session-mirror';
import type { UserInfoState } from './state';

const DELAY = 300;
const SHARED_MS = 60_000;

interface UserLookup extends Rec {
  res?: { err_code?: string; err_msg?: string };
  users: Rec[];
  formatData?: User;
}

/** The mode in which the server also tells where people work. */
const WITH_DEPARTMENTS = 'single_ses';

const departmentsIn = (mode?: string): string => (mode === WITH_DEPARTMENTS ? '1' : '0');

/** The scene in which the client library waits for all that the server can tell of people. */
const AGAIN = 'again';

/** The people of an answer. Robots belong to every organisation. */
const usersIn = ({ users }: Rec): Rec[] =>
  list(users).map((one) => {
    const user = record(one);
    const isOurs = Number(user.label) === 1 && user.is_one_company === '0';
    return isOurs ? { ...user, is_one_company: '1' } : user;
  });

/** Those of whom the server hasn't told everything. */
const partial = (users: readonly Rec[]): string[] =>
  users.filter(({ isPartial }) => isPartial).map(({ uid }) => text(uid) ?? '');

/** What is known of somebody, in place of what a record doesn't tell. */
function knownOf(found: Rec, known: User = {}): User {
  const isSamePicture = text(found.avatar) === known.avatar;
  return {
    ...(found.is_external_user === undefined && { externalUser: known.externalUser }),
    ...(found.is_one_company === undefined && pick(known, ['oneCompany', 'hideFlag'])),
    ...(!found.avatar_url && isSamePicture && { avatarUrl: known.avatarUrl }),
  };
}

/** Asks the server who somebody is: once for many screens that ask at the same time. */
export function lookups(
  { userInfo }: UserInfoState,
  { loginInfo }: LoginInfoState,
  { update, newsOf }: Pick<PeopleActions, 'update' | 'newsOf'>,
) {
  /** One batch for each scene and mode, since the server answers each with other fields. */
  const batches = new Map<string, Batch<Rec>>();
  const shared = new Map<string, Promise<User | undefined>>();

  function batchOf(sceneName?: string, mode?: string): Batch<Rec> {
    const key = `${sceneName ?? ''} ${mode ?? ''}`;
    const known = batches.get(key);
    if (known) return known;
    const batch = new Batch<Rec>(DELAY, (uids) =>
      io.user.GoGetUserInfo({ sceneName, uids, if_dept_list: departmentsIn(mode) }),
    );
    batches.set(key, batch);
    return batch;
  }

  const openAfter =
    (mode?: string) =>
    async (uids: string[]): Promise<readonly string[]> => {
      const news = new Map(uids.map((uid) => [uid, newsOf(uid)]));
      const query = { sceneName: AGAIN, uids, if_dept_list: departmentsIn(mode) };
      const answer: Rec = await io.user.GoGetUserInfo(query);
      if (isLost(answer)) return uids;
      const users = usersIn(answer);
      storeAll(users, news);
      return partial(users);
    };
  const people = missing('people', openAfter());
  const places = missing('people with departments', openAfter(WITH_DEPARTMENTS));

  const store = action((found: Rec, isOld: IsOld = () => false): void => {
    const uid = text(found.uid) ?? '';
    const user: User = {
      ...userInfoFormat(found),
      ...knownOf(found, userInfo.get(uid)),
      ...pickBy(userInfo.get(uid), (_, field) => isOld(field)),
      reqTs: getCurrTs(),
    };
    update({ uid, data: user });
    mirrorToSession(uid, user);
    if (uid !== text(loginInfo.get('uid'))) return;
    if (found.cid) loginInfo.set('cid', found.cid);
    if (user.avatar) loginInfo.set('avatarId', user.avatar);
    if (user.avatarUrl) loginInfo.set('avatarUrl', user.avatarUrl);
    const { dept_id, pos_text } = record(list(found.dept_list)[0]);
    if (dept_id) loginInfo.set('deptId', dept_id);
    if (pos_text) loginInfo.set('deptName', pos_text);
  });

  const storeAll = action((users: readonly Rec[], news: ReadonlyMap<string, IsOld>): void => {
    for (const user of users) store(user, news.get(text(user.uid) ?? ''));
  });

  const getUserInfo = action(
    '获取用户信息',
    async (uids: string[], sceneName?: string, mode?: string): Promise<UserLookup> => {
      const news = new Map(uids.map((uid) => [uid, newsOf(uid)]));
      const answer = await batchOf(sceneName, mode).add(uids);
      const open = mode === WITH_DEPARTMENTS ? places : people;
      if (isLost(answer)) open.add(...uids);
      if (!isResSuccess(answer)) return { ...answer, users: [] };
      const users = usersIn(answer).filter(({ uid }) => uids.includes(text(uid) ?? ''));
      if (sceneName) return { ...answer, users };
      storeAll(users, news);
      open.add(...partial(users));
      const [only] = uids;
      const isSingle = uids.length === 1 && only !== undefined;
      return { ...answer, users, ...(isSingle && { formatData: userInfo.get(only) }) };
    },
  );

  /** Shared by all who ask for the same person in the same scene, until a minute after its answer. */
  async function lookUp(uid: string, key: string, scene?: string, mode?: string) {
    const answer = await getUserInfo([uid], scene, mode);
    const [first] = answer.users;
    const user = answer.formatData ?? (first && userInfoFormat(first));
    if (isResSuccess(answer)) setTimeout(() => shared.delete(key), SHARED_MS);
    else shared.delete(key);
    return user;
  }

  return {
    getUserInfo,

    getUserData: action(
      '获取用户信息，优先使用本地数据，并尝试合并短时间高频请求',
      async (uid: string, sceneName?: string, mode?: string): Promise<User | undefined> => {
        const known = userInfo.get(uid);
        if (known && !isBrief(known)) return known;
        const key = `${uid} ${sceneName ?? ''}`;
        const lookup = shared.get(key) ?? lookUp(uid, key, sceneName, mode);
        shared.set(key, lookup);
        return lookup;
      },
    ),

    /** Asks for the user's own record again, of which the login hasn't told everything. */
    askAgainForSelf: (): void => places.add(text(loginInfo.get('uid')) ?? ''),

    /** Whether the server has said nothing of somebody yet. */
    isUnanswered: (uid: string): boolean => places.has(uid) || people.has(uid),

    forgetLookups: (): void => shared.clear(),
  };
}

/*
 * Gives apps the details of users and the parameters for signing on. For details, ids go to the
 * server, its fields are renamed for apps, and the logged-in user's own alias and description are
 * added last. Signing on needs an app id and passes a check of the caller before any parameter is
 * handed out.
 */
import { isResSuccess } from '../../../shared/answers/answer';
import { mainAction, mainIo } from '../../../shared/page';
import { getAliasById } from '../../../shared/records';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { maySignOn, refused } from '../../trust';
import { type AppBridge, checked, type Group, organisation } from '../types';
import { textsOf } from './switches';

/** Our names of a user's fields, and the server's. */
const FIELDS = {
  emplId: 'uid',
  account: 'account',
  name: 'name',
  avatar: 'avatar_url',
  avatarId: 'avatar',
  enname: 'enname',
  email: 'email',
  tel: 'tel',
  mobile: 'mobile',
  gender: 'gender',
  sign: 'sign',
};

/**
 * Fields that the server leaves out become empty texts, so apps find each name. dept is the
 * position text of the first department listed.
 */
function userOf(user: Rec): Rec {
  const fields = Object.entries(FIELDS).map(([name, field]) => [name, user[field] ?? '']);
  const dept = text(record(list(user.dept_list)[0]).pos_text) ?? '';
  return { ...Object.fromEntries(fields), dept };
}

/**
 * A missing or failed answer still gives one record for each id, in the given order, with the id
 * as name.
 */
async function usersOf(uids: string[], sceneName?: string): Promise<Rec[]> {
  const answer = await mainIo()?.user.GoGetUserInfo({ sceneName, uids, if_dept_list: '0' });
  if (answer && isResSuccess(answer)) return list(answer.users).map((user) => userOf(record(user)));
  return uids.map((uid) => userOf({ uid, name: uid }));
}

export const user = (app: AppBridge): Group => ({
  getInfo: organisation(async (data) => {
    const { ids, sceneName } = record(data);
    const uids = textsOf(ids);
    if (uids.length === 0) return [];
    const users = await usersOf(uids, text(sceneName));
    return users.map((one) => {
      const { alias = '', description = '' } = getAliasById(text(one.emplId), true);
      return { ...one, alias, description };
    });
  }),

  login: checked(async (data, other) => {
    const appId = text(record(data).appId);
    if (!appId) return { _code: 1, errmsg: 'biz.user.login 缺乏有效的参数 appId。' };
    const getSsoParams = mainAction()?.mainInfo.getSsoParams;
    if (!getSsoParams) return { _code: 101, errmsg: '运行环境未就绪' };
    const params = await getSsoParams(appId);
    // The check needs the parameters, so they are fetched first. It comes before the error text,
    // so a refused caller learns neither.
    if (!(await maySignOn(app, other, appId, params))) return refused('biz.user.login', other);
    if (params.errMsg) return { _code: 1, errmsg: params.errMsg };
    return { ...params, appid: params.appid || appId };
  }),
});

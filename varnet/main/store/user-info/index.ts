/*
 * Joins the separate duties around people into one object of actions over one shared state. The
 * records from people are made first, because lookups, names and avatars write through them.
 * Creating the object also runs init, which empties the stores and starts reading the user's
 * people from the page database.
 */
import { isMatch } from 'lodash-es';
import { action } from 'mobx';
import { changes } from '../../../shared/answers/changes';
import { type Rec, record } from '../../../shared/values/read';
import { io } from '../../io';
import type { LoginInfoState } from '../login-info';
import type { MainInfoState } from '../main-info';
import { aliases } from './aliases';
import { avatars } from './avatars';
import { lookups } from './lookups';
import { names } from './names';
import { people } from './people';
import type { UserInfoState } from './state';
import { workStates } from './work-states';

export { UserInfoState } from './state';

/** Finds people and keeps what it found. A duty is a file here and a line below. */
export function userInfoActions(
  state: UserInfoState,
  loginInfoState: LoginInfoState,
  mainInfoState: MainInfoState,
) {
  const records = people(state);
  const change = changes();
  // The two forget functions are taken out here, so that init can call them and the spreads below
  // don't pass them on.
  const { forgetLookups, ...asking } = lookups(state, loginInfoState, records);
  const { forgetPictures, ...pictures } = avatars(state, loginInfoState, records);

  // The maps are emptied before the page database is read, otherwise the records it brings would
  // be cleared again. destroy does the same, so the store can be used on afterwards.
  const init = action('数据初始化', (): void => {
    state.userInfo.clear();
    state.aliasInfo.clear();
    state.workInfo.clear();
    forgetLookups();
    forgetPictures();
    void records.getIdxDbUserData();
  });
  init();
  window.__zxMainAlias__ = state.aliasInfo;

  return {
    state,
    loginInfoState,
    mainInfoState,
    init,
    destroy: action('销毁', init),
    ...records,
    ...asking,
    ...names(state, records),
    ...pictures,
    ...aliases(state, loginInfoState),
    ...workStates(state, loginInfoState),

    getUserStatus: action('获取用户在线状态', (uids: string[]) =>
      io.user.GoGetUserStatus({ uids }),
    ),
    setUserStatus: action('设置当前登录用户在线状态', (status: number) =>
      io.user.GoSetUserStatus({ status }),
    ),
    updateCustomUserInfo: action('更新用户信息', (data: Rec) =>
      change('profile', () => io.user.GoUpCustomUserinfo(data), {
        // Compares the changed fields alone: a server record with further fields still counts as
        // done if it holds the same values for those in data.
        ask: () => io.user.GoGetUserinfo(),
        isDone: ({ datas }) => isMatch(record(datas), data),
      }),
    ),
    applyMobileNumber: (data: Rec): Promise<Rec> => io.user.GoApplyMobileNumber(data),
    sendAuditLog: (data: Rec): Promise<Rec> => io.user.GoSendAuditLog(data),
  };
}

export type UserInfoAction = ReturnType<typeof userInfoActions>;

/*
 * Puts the page's state objects and the actions that change them into one object and shares it
 * through `window`. State is built before the actions that take it, and an action object is handed
 * on to the later ones that need it, so login gets user info and main info as arguments. All this
 * happens while the module loads, so an import is enough to start it.
 */
import { ShellCloudAction, ShellCloudState } from './cloud';
import { FileAction, FileState } from './file';
import { type LoginInfoAction, LoginInfoState, loginInfoActions } from './login-info';
import {
  type MainInfoAction,
  type MainInfoState,
  mainInfoActions,
  mainInfoState,
} from './main-info';
import { type MsgTrainAction, MsgTrainState, msgTrainActions } from './msg-train';
import { type Renewals, renewals } from './renewals';
import { type SearchAction, SearchState, searchActions } from './search';
import { type UserInfoAction, UserInfoState, userInfoActions } from './user-info';

export interface StoreState {
  mainInfo: MainInfoState;
  loginInfo: LoginInfoState;
  userInfo: UserInfoState;
  file: FileState;
  search: SearchState;
  cloud: ShellCloudState;
  msgTrain: MsgTrainState;
}

interface StoreAction {
  userInfo: UserInfoAction;
  loginInfo: LoginInfoAction;
  mainInfo: MainInfoAction;
  file: FileAction;
  search: SearchAction;
  cloud: ShellCloudAction;
  msgTrain: MsgTrainAction;
  renewals: Renewals;
}

export interface MainStore {
  state: StoreState;
  action: StoreAction;
}

/** The constructors start the stores' work, so their order counts. */
function assemble(): MainStore {
  const loginInfo = new LoginInfoState();
  const userInfo = new UserInfoState();
  const mainInfo = mainInfoState();
  // The full `state` doesn't exist yet, so the parts that are needed are passed singly.
  const userInfoAction = userInfoActions(userInfo, loginInfo, mainInfo);
  const state: StoreState = {
    mainInfo,
    loginInfo,
    userInfo,
    file: new FileState(),
    search: new SearchState(),
    cloud: new ShellCloudState(),
    msgTrain: new MsgTrainState(),
  };
  const msgTrainAction = msgTrainActions(state);
  const mainInfoAction = mainInfoActions(state, msgTrainAction);
  // `loginInfoActions` may start a login at once, so the actions it takes are finished above.
  const action: StoreAction = {
    userInfo: userInfoAction,
    loginInfo: loginInfoActions(state, userInfoAction, mainInfoAction),
    mainInfo: mainInfoAction,
    file: new FileAction(state),
    search: searchActions(state),
    cloud: new ShellCloudAction(state),
    msgTrain: msgTrainAction,
    renewals: renewals({
      userInfo: userInfoAction,
      msgTrain: msgTrainAction,
      mainInfo: mainInfoAction,
    }),
  };
  return { state, action };
}

/** The page's one store; a bundle that loads again finds it. */
export const store: MainStore = (() => {
  // If a store is already on `window`, `assemble` is skipped: nothing starts its work twice, and
  // references to the store stay valid.
  const built = window.__zxMainStore__ ?? assemble();
  window.__zxMainStore__ = built;
  return built;
})();

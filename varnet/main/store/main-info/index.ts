/*
 * Builds the parts that work on the one main-info state, hands each the others it needs and merges
 * their methods into a single object. The order of construction follows these needs: navigation
 * comes before the login promise and the web apps, and the cloud items come after all of them.
 * init then fills the state, at once and again at each destroy.
 */
import { action } from 'mobx';
import type { StoreState } from '..';
import type { MsgTrainAction } from '../msg-train';
import { cloudNavs } from './cloud-navs';
import { company } from './company';
import { draggedMessages } from './dragged-messages';
import { draggedNavs } from './dragged-navs';
import { handedParams } from './handed-params';
import { hotkeys } from './hotkeys';
import { LoginPromise } from './login-promise';
import { members } from './members';
import { navConfs } from './nav-confs';
import { navigation } from './navigation';
import { preferenceActions } from './preference-actions';
import { signOn } from './sign-on';
import { startValues } from './start-values';
import { textSearch } from './text-search';
import { themes } from './themes';
import { webApps } from './web-apps';

export type { NavItem } from './nav-item';
export { type MainInfoState, mainInfoState } from './state';

/** All that changes `MainInfoState`. A duty is a file here and a line below. */
export function mainInfoActions({ mainInfo: state, loginInfo }: StoreState, train: MsgTrainAction) {
  const preferences = preferenceActions(state);
  const looks = themes(state);
  const keys = hotkeys(state);
  const navs = navigation(state, train);
  const login = new LoginPromise(train, navs);
  const signing = signOn(loginInfo.loginInfo);
  const handed = handedParams(state);
  const apps = webApps(state, { navs, signOn: signing, handed });
  const dragged = draggedNavs(state);
  const confs = navConfs(state, dragged);
  const cloud = cloudNavs(state, { navs, confs, webApps: apps, login });

  // Assigns into the same state object, because every part has kept a reference to it. The start
  // values come before the preferences and the theme, which work on that state.
  const init = action('数据初始化', (): void => {
    login.reset();
    Object.assign(state, startValues(state, { navs, apps, train }));
    preferences.applyEscCloseMainWin();
    preferences._setNavsUnfolded(state.navsUnfolded);
    looks.initThemeConf();
    // Not awaited: the hotkeys arrive later, and the rest of the start doesn't depend on them.
    void keys.loadHotkeys();
  });
  init();

  // Among the parts spread here a later one wins where two share a name, so a new method needs a
  // name of its own.
  return {
    state,
    loginInfo,
    msgTrainAction: train,
    init,
    destroy: action('销毁', init),
    resetLoginPromise: login.reset,
    reinitMsgTrainAndNav: login.start,
    /** `loginPromise` and its resolver are replaced at each reset, hence the getters. */
    get loginPromise() {
      return login.promise;
    },
    // A plain property would hold on to the resolver of the first login.
    get _loginPromiseResolve() {
      return login.resolve;
    },
    ...preferences,
    ...textSearch(state),
    ...looks,
    ...keys,
    ...navs,
    ...confs,
    ...cloud,
    ...dragged,
    ...draggedMessages(state),
    ...signing,
    ...handed,
    ...apps,
    ...company(state, cloud),
    ...members(),
  };
}

export type MainInfoAction = ReturnType<typeof mainInfoActions>;

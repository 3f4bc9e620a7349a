import { packConfig, vantryKey, workbenchKey } from '../../../shared/app-config';
import type { MsgTrainAction } from '../msg-train';
import { builtInNavs, favoritesItem, PAGE_FLAGS } from './built-in-navs';
import type { Navigation } from './navigation';
import { readPreferences } from './preferences';
import type { MainInfoState } from './state';
import type { WebApps } from './web-apps';

interface Neighbours {
  navs: Navigation;
  apps: Pick<WebApps, 'openH5AppById'>;
  train: Pick<MsgTrainAction, 'close'>;
}

/** What the state holds before somebody logs in, and again after he has gone. */
export function startValues(
  state: MainInfoState,
  { navs, apps, train }: Neighbours,
): Partial<MainInfoState> {
  const builtIn = builtInNavs({
    ...navs,
    closeTrainPanel: train.close,
    openVantryLatest: () => {
      const needOpen = state.dbclkMsgNavOpenSes;
      apps.openH5AppById(vantryKey, { byImNavDoubleClick: true, needOpen });
    },
  });
  const first = PAGE_FLAGS.appsFirst ? workbenchKey : packConfig.main.defaultGo;
  const { currNav, navConfs } = state;
  const missing = builtIn.map(({ key }) => key).filter((key) => !navConfs.sortArr.includes(key));
  return {
    ...readPreferences(),
    currNav: { ...currNav, key: first, isFirst: true },
    mainNavs: builtIn.map((nav) => (nav.key === first ? { ...nav, show: true, init: true } : nav)),
    centerNavs: [],
    bottomNavs: [favoritesItem],
    navConfs: { ...navConfs, sortArr: [...navConfs.sortArr, ...missing] },
    isInactive: false,
    companyConfig: {},
    searchView: false,
    h5appTransParams: {},
  };
}

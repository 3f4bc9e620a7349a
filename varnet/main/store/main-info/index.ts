import { action } from 'mobx';
import { packConfig, workbenchKey } from '../../../shared/app-config';
import type { StoreState } from '..';
import type { MsgTrainAction } from '../msg-train/action';
import { PAGE_FLAGS } from './built-in-navs';
import { readPreferences } from './preferences';
import { WebAppActions } from './web-apps';

export type { NavItem } from './nav-item';
export { MainInfoState } from './state';

/** All that changes `MainInfoState`. */
export class MainInfoAction extends WebAppActions {
  constructor(states: StoreState, msgTrain: MsgTrainAction) {
    super(states, msgTrain);
    this.init();
  }

  readonly init = action('数据初始化', (): void => {
    this.resetLoginPromise();
    const items = this.builtIn();
    const first = PAGE_FLAGS.appsFirst ? workbenchKey : packConfig.main.defaultGo;
    const firstItem = items.find(({ key }) => key === first);
    if (firstItem) Object.assign(firstItem, { show: true, init: true });
    const { sortArr } = this.state.navConfs;
    for (const { key } of items) if (!sortArr.includes(key)) sortArr.push(key);
    Object.assign(this.state, readPreferences(), {
      currNav: { ...this.state.currNav, key: first },
      mainNavs: items,
      centerNavs: [],
      bottomNavs: this.bottom(),
      isInactive: false,
      companyConfig: {},
      searchView: false,
      h5appTransParams: {},
    });
    this.applyEscCloseMainWin();
    this._setNavsUnfolded(this.state.navsUnfolded);
    this.initThemeConf();
    void this.loadHotkeys();
  });

  readonly destroy = action('销毁', (): void => this.init());
}

import { debounce } from 'lodash-es';
import { action, runInAction } from 'mobx';
import { pageDatabase } from '../../../shared/page-db';
import { requestTip } from '../../../shared/request-tip';
import { io } from '../../io';
import { PAGE_FLAGS } from './built-in-navs';
import { type CloudApp, cloudItem } from './cloud-item';
import { CompanyActions } from './company';
import { type NavItem, navItem } from './nav-item';
import { applyDrop, mergeOrder } from './nav-order';
import type { NavConfs } from './state';

const DRAG_DELAY = 200;
const FIRST_TAB_DELAY = 1000;

/** The "more" list of the column: it opens while an item is dragged, so that it can be dropped there. */
interface DropdownHandle {
  onSetOverlay?(shown: boolean): void;
}

const snapshotKey = (uid: string): string => `nav_confs_${uid}`;

/** The organisation's apps in the navigation column, and the user's order of all items. */
export abstract class CloudNavActions extends CompanyActions {
  _navInitResolve: () => void = () => {};
  readonly _navInitPromise = new Promise<void>((resolve) => {
    this._navInitResolve = resolve;
  });
  __ddDom: DropdownHandle | null = null;
  #dragTimer: ReturnType<typeof setTimeout> | undefined;

  abstract openH5AppWebView(item: NavItem): Promise<void> | void;

  /** What makes an item of the column draggable. */
  getDragNavAttrs = (key: string, dropdown?: DropdownHandle | null) => ({
    draggable: true,
    onDragStart: () => {
      clearTimeout(this.#dragTimer);
      this.#dragTimer = setTimeout(() => {
        this.setDragNavKey(key);
        document.body.classList.add('nav-draging');
        window.addEventListener('mouseup', this.clearDragNavKey);
        this.__ddDom = dropdown ?? null;
        dropdown?.onSetOverlay?.(true);
      }, DRAG_DELAY);
    },
    onDragEnd: this.clearDragNavKey,
  });

  readonly setDragNavKey = action('拖拽消息数据', (key: string | null = null) => {
    this.state.dragNavKey = key;
  });

  clearDragNavKey = (): void => {
    clearTimeout(this.#dragTimer);
    this.setDragNavKey(null);
    window.removeEventListener('mouseup', this.clearDragNavKey);
    document.body.classList.remove('nav-draging');
    this.__ddDom?.onSetOverlay?.(false);
    this.__ddDom = null;
  };

  reloadCloudNavs = (): Promise<void> => this.getCompanyConfig(true);

  readonly readIdxDbNavConfs = action(
    '从本地存储读取导航项的“常驻”、“排序”配置',
    async (): Promise<NavConfs> => {
      const uid = this.#uid();
      const answer = uid && (await pageDatabase().getAnyStore<NavConfs>(snapshotKey(uid)));
      const stored = answer && 'result' in answer ? answer.result?.data : undefined;
      return { hideConf: {}, sortArr: [], workbenchPosReseted: false, ...stored };
    },
  );

  writeIdxDbNavConfs = debounce(async () => {
    const uid = this.#uid();
    if (!uid) return;
    const { hideConf, sortArr, workbenchPosReseted } = this.state.navConfs;
    await pageDatabase().setAnyStore(snapshotKey(uid), {
      hideConf: { ...hideConf },
      sortArr: [...sortArr],
      workbenchPosReseted,
    });
  }, 2000);

  readonly setNavHide = action('修改主导航应用的常驻状态', (key: string, hide: boolean) => {
    const { [key]: _, ...rest } = this.state.navConfs.hideConf;
    this.state.navConfs.hideConf = hide ? { ...rest, [key]: Date.now() } : rest;
    void this.writeIdxDbNavConfs();
  });

  readonly setNavConfByDrop = action(
    '通过拖拽结果修改导航项的常驻状态、排序位置',
    (dragged: string, target: string | undefined, before: boolean, intoOther: boolean) => {
      this.clearDragNavKey();
      if (dragged === target) return;
      const drop = { dragged, target, before, intoOther };
      this.state.navConfs = applyDrop(this.state.navConfs, drop, Date.now());
      void this.writeIdxDbNavConfs();
    },
  );

  readonly setCloudNavs = action('缓存云控菜单项', async (apps: unknown, keepCurrent = false) => {
    const list: CloudApp[] = Array.isArray(apps) ? apps : [];
    const items = list.flatMap((app, index) => (app ? this.#cloudNav(app, index) : []));
    const badged = items.filter((item) => item.showBadge && item.app_id);
    for (const item of items) this.#bind(item);
    const { confs, moved } = mergeOrder(
      await this.readIdxDbNavConfs(),
      this.state.mainNavs.map(({ key }) => key),
      items.map(({ key }) => key),
      items.find(({ bindKey }) => bindKey === 'contact')?.key,
    );
    runInAction(() => {
      for (const nav of this.state.mainNavs) {
        if (items.some(({ bindKey }) => bindKey === nav.key)) nav.show = false;
      }
      this.state.centerNavs = items;
      this.state.navConfs = confs;
      if (badged.length > 0) void this.getAppsBadge(badged.map(({ key }) => key));
      this._navInitResolve();
      void this.openFirstNavTab(keepCurrent);
      if (moved) void this.writeIdxDbNavConfs();
    });
  });

  openFirstNavTab = async (keepCurrent = false): Promise<void> => {
    await this.loginPromise;
    await new Promise((resolve) => setTimeout(resolve, FIRST_TAB_DELAY));
    const { sortArr, hideConf } = this.state.navConfs;
    const items = sortArr
      .map((key) => this.getNavByKey(key))
      .filter((item) => item !== undefined)
      .filter((item) => item.show !== false && item.onClick);
    const resident = items.filter(({ key }) => !hideConf[key]);
    const others = items.filter(({ key }) => hideConf[key]);
    const current = this.getNavByKey(this.state.currNav.key ?? '');
    const keeps = keepCurrent || PAGE_FLAGS.appsFirst;
    const first = (keeps && current) || resident[0] || others[0];
    for (const item of [...resident.slice(1), ...others.slice(1)]) {
      if (item.isVantryNsApp) item.onClick?.();
    }
    (PAGE_FLAGS.teamSpace ? this.getVantryNav() : first)?.onClick?.();
  };

  getAppsBadge = async (ids: string[]) => {
    const app_id_list = ids.join(',');
    if (!app_id_list) return {};
    const answer = await io.application.GoGetAppsBadge({ app_id_list });
    const { apps } = (answer.datas ?? {}) as { apps?: { id: string; badge: unknown }[] };
    for (const { id, badge } of apps ?? []) this.setNavByKey(id, { mark: Number(badge) || 0 });
    this.updateTotalMark();
    return answer;
  };

  #uid(): string {
    return String(this.loginInfo.loginInfo.get('uid') ?? '');
  }

  #cloudNav(app: CloudApp, index: number): NavItem[] {
    const built = cloudItem(app, index, this.getVantryNav()?.url);
    if (!built) return [];
    const { item, fault } = built;
    const nav = navItem({
      ...item,
      onClick: () => {
        if (fault) requestTip.show({ errMsg: fault, errStatus: 'error' });
        else void this.openH5AppWebView(nav);
      },
    });
    if (item.isVantryNsApp) {
      nav.onDoubleClick = () =>
        this.openH5AppById(item.key, {
          byImNavDoubleClick: true,
          needOpen: this.state.dbclkMsgNavOpenSes,
        });
    }
    return [nav];
  }

  /** An app that stands for a built-in item shows that item's badge. */
  readonly #bind = action((item: NavItem) => {
    const bound = item.bindKey && this.getNavByKey(item.bindKey);
    if (!bound) return;
    item.mark = bound.mark;
    item.isRedDot = bound.isRedDot;
    item.showBadge = true;
  });
}

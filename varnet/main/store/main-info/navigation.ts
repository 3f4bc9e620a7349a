import { debounce } from 'lodash-es';
import { action } from 'mobx';
import settings from '../../../../settings.json';
import { contactKey, messageKey, vantryKey } from '../../../shared/app-config';
import { main } from '../../../shared/event-names';
import { isBuilt } from '../../../shared/parts';
import { inDesktop } from '../../desktop';
import { event } from '../../event/bus';
import { firstAddress } from '../login-info/addresses';
import { builtInNavs, favoritesItem, PAGE_FLAGS, vantryPage } from './built-in-navs';
import type { NavItem } from './nav-item';
import { PreferenceActions } from './preference-actions';
import type { DragMessage, NavOptions } from './state';

type LoginInfo = ReadonlyMap<string, unknown>;

const MOST_SHOWN = 99;

/** The navigation column: its items, which one is open, and their badges. */
export abstract class NavigationActions extends PreferenceActions {
  loginPromise: Promise<LoginInfo | false> = Promise.resolve(false);
  _loginPromiseResolve: ((value: LoginInfo | false) => void) | undefined;

  abstract openH5AppById(appId: string, params?: Record<string, unknown>, scene?: string): void;

  /** Promises handed out before a reset settle together with the new one. */
  resetLoginPromise = (): void => {
    const earlier = this._loginPromiseResolve;
    this.loginPromise = new Promise((resolve) => {
      this._loginPromiseResolve = (value) => {
        this.reinitMsgTrainAndNav(value);
        earlier?.(value);
        resolve(value);
      };
    });
  };

  reinitMsgTrainAndNav = debounce((value: LoginInfo | false) => {
    if (!value) return;
    void this.msgTrainAction.initMsgTrain();
    this.setVantryNavUrl(value);
  }, 500);

  readonly setVantryNavUrl = action((loginInfo: LoginInfo) => {
    if (PAGE_FLAGS.vantryTest || PAGE_FLAGS.vantryDev) return;
    const vantry = this.getVantryNav();
    if (!vantry) return;
    const server = firstAddress(loginInfo.get('addrConf'), 'web_client');
    const ownOrigin = location.host ? location.origin : settings.vantryServer;
    vantry.url = vantryPage(`${server || ownOrigin}/fed/web-vantry`);
  });

  getVantryNav = (): NavItem | undefined => this.getNavByKey(vantryKey);

  protected builtIn(): NavItem[] {
    return builtInNavs({
      setCurrent: (key, options) => this.setCurrent(key, options),
      closeTrainPanel: () => this.msgTrainAction.close(),
      openVantryLatest: () =>
        this.openH5AppById(vantryKey, {
          byImNavDoubleClick: true,
          needOpen: this.state.dbclkMsgNavOpenSes,
        }),
    });
  }

  protected bottom(): NavItem[] {
    return isBuilt.favorites ? [favoritesItem()] : [];
  }

  /** What a file or picture message needs to be dragged out of the window. */
  getDragMsgAttrs = (
    messageType: string,
    value: { mid?: string; name?: string; md5?: string; ext?: string } & Record<string, unknown>,
  ) => ({
    draggable: true,
    onDragStart: (drag: { dataTransfer: Pick<DataTransfer, 'setData'> }) => {
      const address = `${this.loginInfo.loginInfo.get('imgUrlPrefix') ?? ''}${value.mid ?? ''}`;
      const download = `application/octet-stream:${fileNameOf(messageType, value)}:${address}`;
      drag.dataTransfer.setData('DownloadURL', download);
      this.setDragMsgData({ messageType, value });
      window.addEventListener('mouseup', this.clearDragMsgData);
    },
    onDragEnd: this.clearDragMsgData,
  });

  readonly setDragMsgData = action('拖拽消息数据', (value: DragMessage | null = null) => {
    this.state.dragMsgData = value;
  });

  clearDragMsgData = (): void => {
    this.setDragMsgData(null);
    window.removeEventListener('mouseup', this.clearDragMsgData);
  };

  readonly setIsInactive = action('设置当前IM是否处于非活跃状态', (value = false) => {
    this.state.isInactive = value;
  });

  getNavByKey = (key: string): NavItem | undefined =>
    this.state.mainNavs.find((item) => item.key === key) ??
    this.state.centerNavs.find((item) => item.key === key);

  readonly setNavByKey = action(
    '通过指定的导航项 key ，更新导航项对象',
    (key: string, props: Partial<NavItem>): boolean => {
      const item = this.getNavByKey(key);
      if (!item) return false;
      if (props.mark) {
        item.showBadge = true;
        item.isRedDot = Boolean(props.isRedDot ?? item.isRedDot);
      }
      Object.assign(item, props);
      return true;
    },
  );

  readonly setCurrent = action('设置当前选中', (key: string, opts: NavOptions = {}) => {
    this.state.currNav = { key, opts };
    const item = this.getNavByKey(key);
    if (item?.init !== undefined) {
      item.init = true;
      if (key === contactKey) item.mark = 0;
    }
    if (key !== messageKey) this.closeImModals();
  });

  currNavIsMsg = (): boolean => this.state.currNav.key === messageKey;

  setCurrent2Msg = (opts?: NavOptions): void => this.setCurrent(messageKey, opts);

  setCurrent2Contact = (opts?: NavOptions): void => this.setCurrent(contactKey, opts);

  closeImModals = (): void => {
    this.msgTrainAction.close();
    event.emit(main.searchView, false);
    event.emit('hideRightMenus');
    event.emit('hideEmoBox');
  };

  readonly setMarkNumber = action('设置 message Tab 的mark数', (count: unknown = 0) =>
    this.setNavMarkNum(count, messageKey),
  );

  readonly setVantryMarkNumber = action(
    '设置 vantry Tab 的mark数',
    (count: unknown = 0, isRedDot = false) => this.setNavMarkNum(count, vantryKey, isRedDot),
  );

  readonly setNavMarkNum = action(
    '设置目标Nav的mark数',
    (mark: unknown = 0, key = '', isRedDot?: boolean) => {
      const props = typeof isRedDot === 'boolean' ? { isRedDot } : {};
      if (this.setNavByKey(key, { mark: Number(mark) || 0, ...props })) this.updateTotalMark();
    },
  );

  /** What the host shows on dock and tray. */
  updateTotalMark = (): void => {
    void inDesktop((host) => {
      const total = this.getNavsTotalMarkNum(true);
      void host.updateDock(total);
      void host.updateTray(total);
    });
  };

  /** Dots count nothing, and an app that stands for a built-in item leaves the counting to it. */
  getNavsTotalMarkNum = (asText = false): number | string => {
    const total = [...this.state.mainNavs, ...this.state.centerNavs]
      .filter((item) => !item.isRedDot && !item.bindKey)
      .reduce((sum, item) => sum + (Number(item.mark) || 0), 0);
    return asText && total > MOST_SHOWN ? `${MOST_SHOWN}+` : total;
  };

  readonly searchView = action('开启搜索', (value: boolean | string = false) => {
    this.state.searchView = value;
  });
}

function fileNameOf(
  messageType: string,
  { name = '', md5, ext }: { name?: string; md5?: string; ext?: string },
): string {
  const own = messageType === IMAGE && md5 ? md5 : name;
  return !ext || own.endsWith(`.${ext}`) ? own : `${own}.${ext}`;
}

const IMAGE = '4';

/*
 * Holds the login state and the two action objects that subclasses share, and gives them named
 * MobX actions for the session map and `kick`.
 */
import { action } from 'mobx';
import type { StoreState } from '..';
import type { MainInfoAction } from '../main-info';
import type { UserInfoAction } from '../user-info/action';
import type { Kick, LoginInfoState } from './state';

/** What all parts of `LoginInfoAction` work on. */
export abstract class LoginInfoBase {
  readonly state: LoginInfoState;
  protected readonly userInfoAction: UserInfoAction;
  protected readonly mainInfoAction: MainInfoAction;

  constructor(states: StoreState, userInfo: UserInfoAction, mainInfo: MainInfoAction) {
    this.state = states.loginInfo;
    this.userInfoAction = userInfo;
    this.mainInfoAction = mainInfo;
  }

  /**
   * Field initialisers run before the constructor body sets `state`; the arrow functions read it
   * only when called.
   */
  readonly init = action('数据初始化', () => this.state.loginInfo.clear());

  /**
   * Keys that aren't given keep their values; without an argument nothing changes.
   */
  readonly update = action('更新login数据', (values?: Record<string, unknown>) => {
    for (const [key, value] of Object.entries(values ?? {})) this.state.loginInfo.set(key, value);
  });

  readonly setKick = action('设置强T下线', (kick: Kick | false) => {
    this.state.kick = kick;
  });

  readonly destroy = action('销毁', () => this.init());
}

import type { StoreState } from '..';
import type { LoginInfoState } from '../login-info/state';
import type { MsgTrainAction } from '../msg-train/action';
import type { MainInfoState } from './state';

/** What all parts of `MainInfoAction` work on. Each part adds its members in a file of its own. */
export abstract class MainInfoBase {
  readonly state: MainInfoState;
  readonly loginInfo: LoginInfoState;
  readonly msgTrainAction: MsgTrainAction;

  constructor(states: StoreState, msgTrain: MsgTrainAction) {
    this.state = states.mainInfo;
    this.loginInfo = states.loginInfo;
    this.msgTrainAction = msgTrain;
  }
}

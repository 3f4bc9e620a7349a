/*
 * Holds the store's `msgTrain` state; initMsgTrain resolves at once with nothing, and close has no
 * effect.
 */
import type { StoreState } from '../store';
import type { MsgTrainState } from './state';

export class MsgTrainAction {
  readonly state: MsgTrainState;

  constructor(states: Pick<StoreState, 'msgTrain' | 'loginInfo'>) {
    this.state = states.msgTrain;
  }

  initMsgTrain = async (): Promise<void> => {};

  close = (): void => {};
}

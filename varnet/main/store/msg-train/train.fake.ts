import type { LoginInfoState } from '../login-info/state';
import { msgTrainActions } from '.';
import { requests } from './io.fake';
import { MsgTrainState } from './state';

/** A message train whose items are all shown, for a user who is logged in. */
export function openTrain() {
  requests.clear();
  const loginInfo = new Map<string, unknown>([
    ['uid', '9'],
    ['cid', '5'],
  ]);
  const login = { loginInfo, kick: false } as LoginInfoState;
  const train = msgTrainActions({ msgTrain: new MsgTrainState(), loginInfo: login });
  for (const { key } of train.state.items) train.setItemByKey(key, { visible: true });
  return { train, state: train.state, loginInfo };
}

import type { Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';
import { records } from '../../../util/records';
import { changing, reading } from '../config';

const NONE = 'default';

/** The list with an entry for no state, which the server leaves out. */
function withNone(states: Rec[]): Rec[] {
  if (states.some(({ key }) => key === NONE)) return states;
  const status = states.some((state) => state.status === '1') ? '0' : '1';
  return [{ key: NONE, val: '', editable: '0', status }, ...states];
}

const getStates = reading({ path: 'gointerface/client/workState/get' });

/** The states that the user can choose from, the chosen one with the status "1". */
export async function getWorkState(data?: Parameters<typeof getStates>[0]): Promise<Rec> {
  const answer = await getStates(data);
  const { datas } = answer;
  if (!isRecord(datas) || !Array.isArray(datas.ws)) return answer;
  return { ...answer, datas: { ...datas, ws: withNone(records(datas.ws)) } };
}

export const addWorkState = changing<'val' | 'expire_in'>({
  path: 'gointerface/client/workState/add',
});
export const delWorkState = changing<'key'>({ path: 'gointerface/client/workState/delete' });
export const setWorkState = changing<'key' | 'val' | 'expire_in'>({
  path: 'gointerface/client/workState/set',
});
export const queryWorkState = reading<'uids'>({ path: 'gointerface/client/workState/query' });

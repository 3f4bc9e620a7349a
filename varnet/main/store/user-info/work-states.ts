import { isMatch } from 'lodash-es';
import { action, runInAction } from 'mobx';
import { isLost, isResSuccess } from '../../../shared/answers/answer';
import { changes } from '../../../shared/answers/changes';
import { freshAnswers } from '../../../shared/answers/fresh-answers';
import { missing } from '../../../shared/answers/missing';
import { checkRefreshToken } from '../../../shared/shared-utils';
import { list, number, type Rec, record, shortText, text } from '../../../shared/values/read';
import { io } from '../../io';
import type { LoginInfoState } from '../login-info';
import { Batch } from './batch';
import type { UserInfoState, WorkInfo } from './state';

const DELAY = 800;
const FRESH_MS = 120_000;

/** When a state ends that lasts so many seconds more. A number below 0 stands for no end. */
const endOf = (expire_in: unknown): number =>
  number(expire_in) < 0 ? Number.POSITIVE_INFINITY : Date.now() / 1000 + number(expire_in);

/** People choose the minute. The server counts from when the request has arrived, so seconds may lie between. */
const isSameTime = (one: number, other: number): boolean =>
  one === other || Math.abs(one - other) < 30;

/** What people are doing, as they say themselves, and where they work. */
export function workStates({ workInfo }: UserInfoState, { loginInfo }: LoginInfoState) {
  const batch = new Batch<Rec>(DELAY, (uids) =>
    io.user.GoQueryUserFields({ uids, fields: ['ws', 'dept_name'] }),
  );

  const { onNews, since } = freshAnswers();

  const _wsUpdate = action('更新最新的工作状态的内存值', <Answer extends Rec>(answer: Answer) => {
    const uid = text(loginInfo.get('uid')) ?? '';
    const ws = text(record(answer.datas).val) ?? '';
    onNews(uid);
    workInfo.set(uid, { dn: '', ...workInfo.get(uid), ws, _ts: Date.now() });
    return answer;
  });

  /** After a refusal the state is what it was. */
  const taken = (answer: Rec): Rec => (isResSuccess(answer) ? _wsUpdate(answer) : answer);

  const change = changes();
  /** If the answer gets lost, the list tells. The same state may have been chosen before, until another time. */
  async function choose({ expire_in, ...state }: Rec, ask: () => Promise<Rec>): Promise<Rec> {
    let end = 0;
    const send = () => {
      end = endOf(expire_in);
      return ask();
    };
    const answer = await change('', send, {
      ask: () => io.user.GoGetWorkState(),
      isDone({ datas }) {
        const states = list(record(datas).ws).map(record);
        const chosen = states.find(({ status }) => status === '1');
        if (!chosen || !isMatch(chosen, state)) return false;
        // The state that says nothing may come without an end.
        const isSame = !text(chosen.expire_in) || isSameTime(endOf(chosen.expire_in), end);
        return isSame && { datas: chosen };
      },
    });
    return taken(answer);
  }

  const syncQueryUserFields = (uids: string[]) => {
    const reqUids: string[] = [];
    const userWSS: Record<string, WorkInfo> = {};
    for (const uid of uids) {
      const known = workInfo.get(uid);
      if (known) userWSS[uid] = known;
      if (Date.now() - (known?._ts ?? 0) > FRESH_MS) reqUids.push(uid);
    }
    return { reqUids, userWSS };
  };

  /** Answers those of whom the server has said nothing. */
  async function read(uids: readonly string[]): Promise<readonly string[]> {
    const isOld = since();
    const user = loginInfo.get('uid');
    const answer = await batch.add([...uids]);
    if (loginInfo.get('uid') !== user) return [];
    checkRefreshToken(answer);
    // If the request fails, the known states stay.
    if (!isResSuccess(answer)) return isLost(answer) ? uids : [];
    const _ts = Date.now();
    const entries = new Map<string, WorkInfo>(uids.map((uid) => [uid, { ws: '', dn: '', _ts }]));
    for (const { uid, ws, dept_name } of list(record(answer.datas).list).map(record)) {
      entries.set(text(uid) ?? '', {
        ws: shortText(ws) ?? '',
        dn: shortText(dept_name) ?? '',
        _ts,
      });
    }
    for (const [uid, entry] of entries) {
      const ws = isOld(uid) && workInfo.get(uid)?.ws;
      if (typeof ws === 'string') entries.set(uid, { ...entry, ws });
    }
    runInAction(() => workInfo.merge(entries));
    return [];
  }
  const unanswered = missing('work states', read);

  const queryUserFields = action(
    '批量查询工作状态和所在部门',
    async (uids: string[]): Promise<void> => {
      if (uids.length > 0) unanswered.add(...(await read(uids)));
    },
  );

  return {
    _wsUpdate,
    syncQueryUserFields,
    queryUserFields,

    batchQueryUserFields: async (uids: string[] = []): Promise<Record<string, WorkInfo>> => {
      const { reqUids, userWSS } = syncQueryUserFields(uids);
      if (reqUids.length === 0) return userWSS;
      await queryUserFields(reqUids);
      return { ...userWSS, ...syncQueryUserFields(reqUids).userWSS };
    },

    addWorkState: (data: Rec): Promise<Rec> => choose(data, () => io.user.GoAddWorkState(data)),
    setWorkState: (data: Rec): Promise<Rec> => choose(data, () => io.user.GoSetWorkState(data)),
    delWorkState: (data: { key: string }): Promise<Rec> =>
      change('', () => io.user.GoDelWorkState(data), {
        ask: () => io.user.GoGetWorkState(),
        isDone({ datas }) {
          const states = list(record(datas).ws).map(record);
          const curKey = states.find(({ status }) => status === '1')?.key;
          return (
            states.every(({ key }) => key !== data.key) && { datas: { delKey: data.key, curKey } }
          );
        },
      }),
    getWorkState: (): Promise<Rec> => io.user.GoGetWorkState(),
  };
}

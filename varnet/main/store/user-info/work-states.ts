import { isMatch } from 'lodash-es';
import { action, runInAction } from 'mobx';
import { isResSuccess } from '../../../shared/answers/answer';
import { changes, type Lookup } from '../../../shared/answers/changes';
import { freshAnswers } from '../../../shared/answers/fresh-answers';
import { checkRefreshToken } from '../../../shared/shared-utils';
import { list, type Rec, record, shortText, text } from '../../../shared/values/read';
import { io } from '../../io';
import type { LoginInfoState } from '../login-info';
import { Batch } from './batch';
import type { UserInfoState, WorkInfo } from './state';

const DELAY = 800;
const FRESH_MS = 120_000;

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
  const isChosen = (state: Rec): Lookup => ({
    ask: () => io.user.GoGetWorkState(),
    isDone(answer) {
      const chosen = list(record(answer.datas).ws)
        .map(record)
        .find(({ status }) => status === '1');
      return isMatch({ ...chosen }, state) && { datas: chosen };
    },
  });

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

  const queryUserFields = action(
    '批量查询工作状态和所在部门',
    async (uids: string[]): Promise<void> => {
      if (uids.length === 0) return;
      const isOld = since();
      const answer = await batch.add(uids);
      checkRefreshToken(answer);
      // If the request fails, the known states stay.
      if (!isResSuccess(answer)) return;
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

    addWorkState: async (data: Rec): Promise<Rec> =>
      taken(await change('', () => io.user.GoAddWorkState(data), isChosen({ val: data.val }))),
    setWorkState: async (data: Rec): Promise<Rec> =>
      taken(await change('', () => io.user.GoSetWorkState(data), isChosen({ key: data.key }))),
    delWorkState: (data: Rec): Promise<Rec> => change('', () => io.user.GoDelWorkState(data)),
    getWorkState: (): Promise<Rec> => io.user.GoGetWorkState(),
  };
}

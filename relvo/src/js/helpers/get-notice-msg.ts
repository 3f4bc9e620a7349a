import { cloneDeep, toString as toText } from 'lodash-es';
import type { Rec, Result } from '../types';
import { records } from '../util/records';
import { SYSTEM_APP } from '../web/const';
import { isSuccess } from './is-success';

/** What this needs of the client object. */
interface Io {
  application: { GoSyncMsg(range: Rec): Promise<Result> };
}

// Several events wait for the same notice; it is pulled once for them all.
const pulls = new Map<string, Promise<Result>>();

function pull(id: string, io: Io): Promise<Result> {
  const running = pulls.get(id);
  if (running) return running;
  const range = { from_app_id: SYSTEM_APP, srv_msg_id_start: id, srv_msg_id_end: id, limit: 1 };
  const started = io.application.GoSyncMsg(range).finally(() => pulls.delete(id));
  pulls.set(id, started);
  return started;
}

/** Completes a notice of the server that came without its content. */
export async function getNoticeMsg(push: Rec, io: Io): Promise<Rec> {
  const id = toText(push.srv_msg_id);
  if (toText(push.from_app_id) !== SYSTEM_APP || !id) return push;
  const answer = await pull(id, io);
  if (!isSuccess(answer)) return push;
  const found = records(answer.msg_list).find(({ srv_msg_id }) => toText(srv_msg_id) === id);
  return { ...push, push_msg: cloneDeep(found?.msg) };
}

import { toString as toText } from 'lodash-es';
import { errCode } from '../../../helpers/err-code';
import { isSuccess } from '../../../helpers/is-success';
import type { PlainRecord, Rec } from '../../../types';
import { compareIds } from '../../../util/compare-ids';
import { mapInSlices } from '../../../util/in-slices';
import { isRecord } from '../../../util/is-record';
import { records } from '../../../util/records';
import { decode } from '../msg-analysis';

/** Tells in a pulled message whether everybody has read it. */
export function msg(entry: Rec): Rec {
  entry.msg_read_status = entry.msg_total_user_num === entry.msg_read_user_num ? '1' : '0';
  return entry;
}

/** Decodes the body of a pulled message, in place. */
export function readMessage(entry: Rec): Rec {
  entry.msg = decode(entry.msg);
  return msg(entry);
}

const NOTHING_THERE = '99';

/** The answer to a pull of messages, oldest first. That there are none is no failure. */
export async function pulled(answer: Rec): Promise<Rec> {
  if (isSuccess(answer)) {
    const msg_list = await mapInSlices(records(answer.msg_list), readMessage);
    msg_list.sort((left, right) => compareIds(toText(left.srv_msg_id), toText(right.srv_msg_id)));
    return { ...answer, msg_list };
  }
  if (!isSuccess(answer, NOTHING_THERE)) return answer;
  const res = { ...(isRecord(answer.res) && answer.res), err_code: errCode.SUCCESS };
  return { ...answer, res, srv_max_msg_id: '', unread_msg_num: '0', msg_list: [] };
}

/** The answer to a message that was sent, with the body as it went out. */
export const sent = (answer: Rec, record: PlainRecord): Rec =>
  isSuccess(answer) ? Object.assign(answer, { msg: JSON.parse(toText(record.msg)) }) : answer;

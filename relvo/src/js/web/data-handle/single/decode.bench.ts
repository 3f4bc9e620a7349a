/*
 * Compares the cost of reading large answers with that of `JSON.parse` alone. The JSON texts are
 * made once, outside the timing. `read` parses them just as the yardstick does, then shapes the
 * answers and decodes their entries, so its time includes the parse.
 */
import type { Bench } from '../../../../../../scripts/bench';
import type { Rec } from '../../../types';
import { records } from '../../../util/records';
import { readEntry } from '../../api/sessionList/entries';
import { encode } from '../msg-analysis';
import { shape } from '../socket/shape';
import { readMessage } from '.';

/**
 * A BigInt, because the id lies far beyond 2^53: as plain numbers, neighbours such as ...001 and
 * ...002 would round to the same value.
 */
const ID = 7_203_118_827_331_584_001n;

const message = (n: number): Rec => ({
  srv_msg_id: String(ID - BigInt(n)),
  cli_msg_id: String(ID + BigInt(n)),
  msg: JSON.stringify(encode(`明天下午三点开会，请带上第 ${n} 份报表`)),
  msg_type: '1',
  msg_order: String(n),
  msg_time: String(1_700_000_000 + n),
  from_uid: '369504626410473',
  to_uid: '369504626410474',
  group_id: '0',
  explicit_flag: '0',
  modify_msg_id: '0',
  modify_status: '1',
  msg_total_user_num: '2',
  msg_read_user_num: '1',
});

const conversation = (n: number): Rec => ({
  conversation_id: String(ID + BigInt(n)),
  conversation_type: '1',
  msg: [message(n)],
  explicit_flag: '17',
  setting: '2',
  unread_msg_num: '0',
  update_time: '1700000000',
  top_time: '0',
  delta_flag: '1',
  active_flag: '1',
});

const many = (count: number, make: (n: number) => Rec) =>
  Array.from({ length: count }, (_, n) => make(n));
const res = { err_code: '0', err_msg: '' };

/** Milliseconds of the middle one of many runs. */
function median(run: () => unknown): number {
  const times = Array.from({ length: 41 }, () => {
    const start = performance.now();
    run();
    return performance.now() - start;
  });
  // Of 41 sorted times, index 20 has 20 on either side, so a few runs with a long pause don't move
  // the result.
  return times.sort((a, b) => a - b)[20] ?? 0;
}

const bench: Bench = async () => {
  const list = JSON.stringify({ res, msg_conversation_info: many(2000, conversation) });
  const pull = JSON.stringify({ res, msg_list: many(200, message) });
  const parse = () => [JSON.parse(list), JSON.parse(pull)];
  const read = () => {
    // `shape` and not `shapeAnswer`, which may return a promise for long lists: the clock in
    // `median` stops as soon as `run` returns.
    const [conversations, messages] = parse().map((answer) => shape(answer, {}) as Rec);
    records(conversations?.msg_conversation_info).forEach(readEntry);
    records(messages?.msg_list).forEach(readMessage);
  };
  return [
    {
      name: '2,000 conversations and 200 messages read, against JSON.parse',
      measured: median(read),
      yardstick: median(parse),
      unit: 'ms',
      atMost: 6,
    },
  ];
};

export default bench;

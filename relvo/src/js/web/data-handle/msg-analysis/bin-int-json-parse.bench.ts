import type { Bench } from '../../../../../../scripts/bench';
import { binIntJsonParse } from './bin-int-json-parse';

const ID = 7_012_345_678_900_000_000n;

function message(n: number): string {
  const body = {
    dt: [{ txt: { v: `明天下午三点开会，请带上第 ${n} 份报表`, tip: '<LOW_VER>' } }],
    r: { g: '0123456789ABCDEF0123456789ABCDEF', ts: 1_700_000_000 + n, type: '1' },
    u: { d: 'mac', ouid: String(ID), uid: String(ID), cid: String(ID + 1n), n: '王小明', a: 'f1' },
  };
  return `{"cli_msg_id":${ID + BigInt(n)},"srv_msg_id":${ID - BigInt(n)},"from_uid":${ID},"to_uid":${ID + 7n},"group_id":0,"explicit_flag":0,"modify_msg_id":0,"modify_status":1,"msg_type":1,"msg_order":${n},"msg_time":${1_700_000_000 + n},"msg_total_user_num":2,"msg_read_user_num":1,"msg":${JSON.stringify(JSON.stringify(body))}}`;
}

function pull(bytes: number): string {
  const messages: string[] = [];
  for (let size = 0; size < bytes; size += Buffer.byteLength(messages.at(-1) ?? '')) {
    messages.push(message(messages.length));
  }
  return `{"res":{"err_code":"0","err_msg":""},"msg_list":[${messages.join()}]}`;
}

/** Milliseconds of the middle one of many runs. */
function median(run: () => unknown): number {
  const times = Array.from({ length: 101 }, () => {
    const start = performance.now();
    run();
    return performance.now() - start;
  });
  return times.sort((a, b) => a - b)[50] ?? 0;
}

const bench: Bench = async () => {
  const text = pull(1_000_000);
  return [
    {
      name: 'binIntJsonParse of a message pull of 1 MB, against JSON.parse',
      measured: median(() => binIntJsonParse(text)),
      yardstick: median(() => JSON.parse(text)),
      unit: 'ms',
      atMost: 3,
    },
  ];
};

export default bench;

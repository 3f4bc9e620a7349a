/*
 * Measures, in a real browser page, how long the exact parser takes on about 1 MB of JSON, with
 * the plain `JSON.parse` as yardstick. Each shape is a text built here, handed to the page and
 * parsed there by both, and each becomes one figure.
 */
import type { Page } from 'playwright-core';
import { clientBench } from '../../../../../../test/tools/client-bench';

const ID = 7_012_345_678_900_000_000n;
const BYTES = 1_000_000;

function message(n: number): string {
  const body = {
    dt: [{ txt: { v: `明天下午三点开会，请带上第 ${n} 份报表`, tip: '<LOW_VER>' } }],
    r: { g: '0123456789ABCDEF0123456789ABCDEF', ts: 1_700_000_000 + n, type: '1' },
    u: { d: 'mac', ouid: String(ID), uid: String(ID), cid: String(ID + 1n), n: '王小明', a: 'f1' },
  };
  // Written by hand, because `JSON.stringify` throws on a BigInt and the ids must stand as bare
  // numbers. The body is stringified twice, as it travels as a text inside the JSON.
  return `{"cli_msg_id":${ID + BigInt(n)},"srv_msg_id":${ID - BigInt(n)},"from_uid":${ID},"to_uid":${ID + 7n},"group_id":0,"explicit_flag":0,"modify_msg_id":0,"modify_status":1,"msg_type":1,"msg_order":${n},"msg_time":${1_700_000_000 + n},"msg_total_user_num":2,"msg_read_user_num":1,"msg":${JSON.stringify(JSON.stringify(body))}}`;
}

const person = (n: number): string =>
  `{"uid":${ID + BigInt(n)},"name":"王小明","state":1,"time":${1_700_000_000 + n}}`;

function join(make: (n: number) => string): string {
  const pieces: string[] = [];
  // Counts bytes, not characters, since each Chinese character takes three in UTF-8. The commas
  // aren't counted.
  for (let size = 0; size < BYTES; size += Buffer.byteLength(pieces.at(-1) ?? '')) {
    pieces.push(make(pieces.length));
  }
  return pieces.join();
}

const SHAPES = {
  'pulled messages': `{"res":{"err_code":"0","err_msg":""},"msg_list":[${join(message)}]}`,
  'records under their ids': `{"users":{${join((n) => `"${ID + BigInt(n)}":${person(n)}`)}}}`,
  'records under small numbers': `{"users":{${join((n) => `"${n + 1}":${person(n)}`)}}}`,
};

/** Milliseconds of the fastest of many runs, in turns; each has several parses, as clocks are coarse. */
const compare = (page: Page, text: string) =>
  page.evaluate((json) => {
    // Playwright sends this function to the page as source text, so it can use only its argument
    // and the page's globals, not the constants above.
    const { _binIntJsonParse: exact } = window;
    if (!exact) throw new Error('the page has no exact parser');
    const best = [exact, JSON.parse].map((parse) => ({ parse, time: Number.POSITIVE_INFINITY }));
    for (let round = 0; round < 50; round += 1) {
      for (const entry of best) {
        const start = performance.now();
        for (let run = 0; run < 5; run += 1) entry.parse(json);
        entry.time = Math.min(entry.time, (performance.now() - start) / 5);
      }
    }
    const [measured = 0, yardstick = 0] = best.map(({ time }) => time);
    return { measured, yardstick };
  }, text);

export default clientBench(async ({ page }) => {
  const figures = [];
  for (const [name, text] of Object.entries(SHAPES)) {
    const times = await compare(page, text);
    figures.push({ name: `1 MB of ${name}, beside JSON.parse`, ...times, unit: 'ms', atMost: 2 });
  }
  return figures;
});

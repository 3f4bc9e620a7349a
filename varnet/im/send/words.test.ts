// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../shared/page/page.fake';
import { emptyDisk, startStore } from '../store/store.fake';

const LI = { id: 'li', type: '1', title: '李四', fromId: 'li', toUid: '1', isOneCompany: '1' };
/**
 * In seconds, as `server_time` is: the report divides its milliseconds by 1000 and is expected to
 * come back to this very number.
 */
const START = 1_000_000;

beforeEach(emptyDisk);
afterEach(() => {
  clearPage();
  document.body.replaceChildren();
});

interface Rules {
  type: string;
  times?: string;
}

/** Sends a text at that second; answers what went out, and what the user was told. */
async function start({ type, times = '3' }: Rules) {
  const updateSensitive = vi.fn();
  const page = await startStore({
    login: { uid: '1', cid: '7', name: '张三', deptName: '客户端组' },
    company: {
      sensitive_conf: {
        sensitive_switch: '1',
        punishment_type: type,
        punishment_conf: { block_seconds: '600', trigger_seconds: '60', trigger_times: times },
      },
    },
    mainInfo: { badWordsRegExp: /底价表|底价|amp/g },
    action: { mainInfo: { updateSensitive } },
  });
  page.action.session.update({ key: 'li', value: LI });
  const { sendMessages } = await import('.');
  const send = (second: number, val: string) => {
    // Takes away what the step before has told, so that `told` holds the words of this send alone.
    document.body.replaceChildren();
    Object.assign(globalThis.__mainIo__ ?? {}, { server_time: START + second });
    // A Map keeps the order of insertion, so slicing at the old size leaves just what this send
    // has added. A refused message adds nothing, and `text` is then undefined.
    const { size } = page.state.message.messageInfo;
    // Not awaited: the lines below read the store and the page at once, so the message and the
    // notice must be there before the first pause in `sendMessages`.
    void sendMessages({ sessionId: 'li', messageType: '1', value: { val }, notToServer: true });
    const sent = [...page.state.message.messageInfo.values()].slice(size).at(-1);
    const told = document.body.textContent ?? '';
    return { text: sent?.msg.client_dt?.[0]?.val, minutes: /请(\d+)分钟/.exec(told)?.[1], told };
  };
  return { send, updateSensitive };
}

test('unwanted words go out as stars, the longest first, and the organisation hears of them', async () => {
  const { send, updateSensitive } = await start({ type: '0' });
  // Decoded, this reads "底价表 & 底价 <amp". The "amp" of "&amp;" is gone by then, while the one after
  // "<" is a word of its own and becomes three stars.
  const { text, told } = send(0, '底价表 &amp; 底价 &lt;amp');
  expect(text).toBe('*** &amp; ** &lt;***');
  expect(told).toContain('敏感词将以“*”代替');
  expect(updateSensitive.mock.calls).toEqual([
    [
      {
        business_type: 0,
        sensitive_time: START,
        sensitive_list: ['底价表', '底价', 'amp'],
        sender_cid: '7',
        sender_uid: '1',
        sender_name: '张三',
        sender_depts: ['客户端组'],
        extra_info: {
          msg_id: expect.any(String),
          msg_origin_content: '底价表 &amp; 底价 &lt;amp',
          fid: '',
          receiver_id: 'li',
          receiver_name: '李四',
        },
      },
    ],
  ]);
  expect(send(1, '&amp;')).toMatchObject({ text: '&amp;', told: '' });
});

const BAD = '底价';

// Each step is second, text, what goes out, minutes told. A mute lasts 600 seconds. The word at
// 400 mutes until 1000, so at 660 there are 340 seconds left, told as 6 minutes. In the second
// case the gaps are 50 seconds, within the 60, and the third word mutes until 700: at 160 that is
// 9 minutes. In the third case the gap from 50 to 200 is too long, so 200 counts as the first
// again and 260 as the third.
test.each<[string, Rules, [second: number, val: string, text?: string, minutes?: string][]]>([
  [
    'each word mutes',
    { type: '1' },
    [
      [0, BAD, undefined, '10'],
      [300, 'a', undefined, '5'],
      [400, BAD, undefined, '10'],
      [660, 'b', undefined, '6'],
      [1001, 'c', 'c'],
    ],
  ],
  [
    'the third within a minute of the one before mutes',
    { type: '2' },
    [
      [0, BAD, '**'],
      [50, BAD, '**'],
      [100, BAD, undefined, '10'],
      [160, 'a', undefined, '9'],
    ],
  ],
  [
    'a pause begins a new run',
    { type: '2' },
    [
      [0, BAD, '**'],
      [50, BAD, '**'],
      [200, BAD, '**'],
      [250, BAD, '**'],
      [260, BAD, undefined, '10'],
    ],
  ],
  ['one is enough where no number is told', { type: '2', times: '' }, [[0, BAD, undefined, '10']]],
])('%s', async (_name, rules, steps) => {
  const { send } = await start(rules);
  for (const [second, val, text, minutes] of steps) {
    // The second stands on both sides so that a failed step can be told from the others. An
    // undefined in the row is checked too: nothing may have gone out.
    expect([second, send(second, val)]).toMatchObject([second, { text, minutes }]);
  }
});

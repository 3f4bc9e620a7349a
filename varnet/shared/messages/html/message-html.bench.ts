/*
 * Times how long 1,000 message texts take to become HTML and sets that beside JSON.parse on 1,000
 * texts of the same make. It sets up the globals, loads the converter, builds its texts before the
 * clock runs, and returns a single result with both times.
 */
import type { Bench } from '../../../../scripts/bench';
import { fastest } from '../../../../scripts/fastest';

const PHRASES = [
  '会议改到下午三点，请大家准时参加。',
  'The draft is at https://docs.pellin.example/plan?id=42&v=2 if you want a look.',
  '@张三\u2004 麻烦看一下 www.example.com/review，谢谢[微笑]',
  '有问题发邮件到 support@example.com.cn 或者直接找我 [赞][赞]',
  'v1.2.3 is out, see CHANGES.md (section 4.1)\nand tell me what breaks',
];

const bench: Bench = async () => {
  // The page's code looks at its storage and its module loader when it loads.
  const storage = { length: 0, getItem: () => null, setItem: () => {} };
  Object.assign(globalThis, {
    window: globalThis,
    localStorage: storage,
    sessionStorage: storage,
    System: { import: async () => ({}) },
  });
  // A static import would run before the globals above are assigned, and links.ts reads
  // `urlCnChars` from the storage while it loads.
  const { msgTxt2html } = await import('./msg-txt-to-html');

  const people = [{ uid: '10001', name: '张三' }];
  const emojis = { 微笑: { url: 'smile.png' }, 赞: { url: 'thumb.png' } };
  let run = 0;
  // Every run has texts of its own, so that none is remembered from the last one.
  const texts = () => {
    run += 1;
    return Array.from({ length: 1000 }, (_, index) =>
      PHRASES.map((phrase) => `${phrase}${run}.${index} `).join(''),
    );
  };
  // Each measured call pops one set, so ten calls need ten sets: an eleventh would find none and
  // convert nothing.
  const runs = Array.from({ length: 10 }, texts);
  const measured = fastest(() => {
    for (const text of runs.pop() ?? []) msgTxt2html(text, people, emojis);
  }, 10);

  const json = texts().map((text) => JSON.stringify(text));
  const yardstick = fastest(() => {
    for (const text of json) JSON.parse(text);
  }, 10);
  return [
    {
      name: '1,000 message texts to HTML, beside JSON.parse',
      measured,
      yardstick,
      unit: 'ms',
      atMost: 200,
    },
  ];
};

export default bench;

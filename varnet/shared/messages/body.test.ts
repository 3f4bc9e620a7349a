// @vitest-environment jsdom
import { expect, test } from 'vitest';
import type { MessageBody } from '../types';
import type { Rec } from '../values/read';
import { readBody, readOwnBody } from './body';
import { messageFormat } from './summary';

/** Any attempt to make a text of this value fails. */
const NO_TEXT = { toString: 1 };

test.each<[string, Rec, Rec]>([
  [
    'numbers and texts both count, and what nobody knows stays',
    { r: { type: 1, ts: '5', new: [1] }, u: { uid: 7, n: 'Li' }, new: NO_TEXT },
    { r: { type: 1, ts: '5', new: [1] }, u: { uid: '7', n: 'Li' }, new: NO_TEXT },
  ],
  [
    'fields that hold something else are missing',
    { r: { type: NO_TEXT, pin: 5, g: 'a' }, u: { uid: '7', n: NO_TEXT, a: [], cid: null } },
    { r: { g: 'a' }, u: { uid: '7' } },
  ],
  ['no record is made of anything else', { r: 'x', u: [], dt: {}, at: 'x', rf: 1, ba: null }, {}],
  [
    'lists keep the items that are some',
    {
      dt: [null, { txt: { v: 'a' } }, 5],
      at: [[], { uid: NO_TEXT, n: 'Li' }],
      reactions: [NO_TEXT],
    },
    { dt: [{ txt: { v: 'a' } }], at: [{ n: 'Li' }], reactions: [NO_TEXT] },
  ],
  [
    'quotes are looked into, too',
    { rf: { originJson: NO_TEXT, srvMsgId: 5, origtxt: { v: NO_TEXT } } },
    { rf: { srvMsgId: '5', origtxt: {} } },
  ],
])('of a body, %s', (_what, given, taken) => {
  const before = JSON.stringify(given);
  expect(readBody(given)).toEqual(taken);
  expect(JSON.stringify(given)).toBe(before);
});

test('a body that is as it should be isn’t copied', () => {
  const good = { r: { type: '1' }, dt: [{ txt: { v: 'a' } }], at: [{ uid: '1' }] };
  expect(readBody(good)).toBe(good);
});

test.each([undefined, null, 'x', 5, []])('%j is a message that says nothing', (value) => {
  expect(messageFormat({ msg: readBody(value) }).text).toBe('[未知消息]');
});

test.each([
  ['as the server sends notices', [{ tips: { content: { event: 'accountDisable' } } }]],
  ['as this client keeps its own', [{ tips: { event: 'accountDisable' } }]],
  ['in the form for screens', undefined, [{ key: 'tips', event: 'accountDisable' }]],
])('what this client alone tells is unknown from anybody else: %s', (_how, dt, client_dt?) => {
  const given = { r: { type: '11' }, dt, client_dt };
  const line = (msg: MessageBody) => messageFormat({ msg }).text;
  expect(line(readBody(given))).toBe('未知消息类型');
  expect(line(readOwnBody(given))).toBe('该账号已停用');
});

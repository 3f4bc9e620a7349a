// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../page/page.fake';
import { getCurrTs } from '../shared-utils';
import type { WireItem } from '../types';
import {
  cliendDt2dt,
  dt2cliendDt,
  filterDtInvalidField,
  isOpenEmojiReply,
  messageInfoFormat,
  msgValue2ClientDt,
  sendMessageFormat,
} from './index';

// The page and the clock are shared by all tests here, so both are put back after each one.
// Otherwise the server time that one test sets, or the fake clock of another, would reach the
// tests that follow.
afterEach(() => {
  clearPage();
  vi.useRealTimers();
});

test('client ids count from 001, over 999 to 000, and go on in the next bundle of the page', async () => {
  // The module is imported only after the reset and under a fixed clock, so the first id is the
  // milliseconds 1700000000000 followed by 001. Index 998 then holds 999, index 999 holds 000 and
  // index 1000 holds 001.
  vi.resetModules();
  vi.useFakeTimers({ now: 1_700_000_000_000 });
  const { getCliId } = await import('../shared-utils/ids');
  const ids = Array.from({ length: 1001 }, getCliId);
  expect(ids[0]).toBe('1700000000000001');
  expect([ids[998], ids[999], ids[1000]].map((id) => id?.slice(-3))).toEqual(['999', '000', '001']);

  // A second fresh copy of the module stands for the other bundle. It goes on with 002, since the
  // last id taken ended in 001, so the count must live outside the module itself.
  vi.resetModules();
  const other = await import('../shared-utils/ids');
  expect(other.getCliId()).toBe('1700000000000002');
});

test('an entry of the server becomes a record, its type a text', () => {
  // The type comes as the number 4 and must leave as the text "4", the form in which the type
  // codes of messages are compared.
  const entry = { srv_msg_id: '9', from_uid: '7', msg: { r: { type: 4 } }, msg_time: '1700000000' };
  expect(messageInfoFormat(entry)).toMatchObject({ serverId: '9', fromId: '7', type: '4' });
});

test('a body being sent names mentions and the quote only when there are any', () => {
  const data = { r: { type: '1' }, u: { uid: '1' }, clientId: 'c' };
  const plain = sendMessageFormat({
    messageType: '1',
    data: { ...data, at: [] },
    value: { val: 'hi' },
  });
  // `toEqual` passes over keys whose value is undefined, so this shows that mentions and quote
  // have no value, not that their keys are absent.
  expect(plain.msg).toEqual({ r: data.r, u: data.u, client_dt: [{ key: 'txt', val: 'hi' }] });

  const quote = { serverId: '5', srvRootMsgId: '4', origtxt: '@A：x', originJson: '{}' };
  const at = [{ uid: '2', name: 'B' }];
  const full = sendMessageFormat({ messageType: '1', data: { ...data, at }, value: {}, quote });
  // `toBe` demands the very list that was handed in, not an equal copy.
  expect(full.msg.client_at).toBe(at);
  expect(full.msg.rf).toEqual({
    srvMsgId: '5',
    srvRootMsgId: '4',
    origtxt: { v: '@A：x' },
    originJson: '{}',
  });
});

test('text and pictures mix, anything else becomes a text that says so', () => {
  // Only the file is given for the picture, so its name, its 5 bytes and the ending in small
  // letters have to be taken from it.
  const file = new File(['12345'], 'Photo.PNG');
  const items = msgValue2ClientDt('19', [
    { key: 'txt', val: 'a' },
    { key: 'img', file, url: 'blob:x' },
    { key: 'file' },
  ]);
  expect(items).toEqual([
    { key: 'txt', val: 'a' },
    { key: 'img', name: 'Photo.PNG', size: 5, ext: 'png', url: 'blob:x', file },
    { key: 'txt', val: '未知的混排消息类型！' },
  ]);
});

test('each type takes its own fields', () => {
  // `other` is dropped because a link doesn't name it, while the undefined status counts as
  // missing and becomes "1".
  expect(msgValue2ClientDt('8', { url: 'u', other: 1, status: undefined })).toEqual([
    { key: 'link', url: 'u', status: '1' },
  ]);
  expect(msgValue2ClientDt('18', { n: 'App', appId: '3' })).toEqual([
    { key: 'miniapp', appId: '3', name: 'App' },
  ]);
  expect(
    msgValue2ClientDt('14', { val: 'yes', quote: { serverId: '5', origtxt: 'o' } }),
  ).toMatchObject([{ key: 'reference', srvMsgId: '5', origtxt: { v: 'o' }, txt: { v: 'yes' } }]);
  // A type that yields no item still gives a list, with a hole in it. `cliendDt2dt` drops such
  // holes before anything goes out.
  expect(msgValue2ClientDt('12', {})).toEqual([undefined]);
});

test('items change between their short and their long names', () => {
  const wire: WireItem[] = [{ txt: { v: 'hi' } }, { location: { s: 1, w: 2, place: 'here' } }];
  expect(dt2cliendDt(wire)).toEqual([
    { key: 'txt', val: 'hi' },
    { key: 'location', size: 1, width: 2, place: 'here' },
  ]);
  // Parsing JSON gets these values past the type checker. An item that is null counts as an empty
  // one and gets an empty key; fields that are null leave just the key.
  const broken: WireItem[] = JSON.parse('[null, {"txt": null}]');
  expect(dt2cliendDt(broken)).toEqual([{ key: '' }, { key: 'txt' }]);
  const sent = [
    { key: 'img', name: 'a.png', size: 3, url: 'blob:x', hd: true },
    { key: 'link', url: 'https://a.example', tip: 'old clients' },
    { key: 'location', s: 1, w: 2, h: 3 },
    undefined,
  ];
  // The picture loses its address but the link keeps its own, as that is its content. The
  // location's short names have no entry to translate and pass through unchanged.
  expect(cliendDt2dt(sent)).toEqual([
    { img: { n: 'a.png', s: 3 } },
    { link: { url: 'https://a.example' } },
    { location: { s: 1, w: 2, h: 3 } },
  ]);
  expect(filterDtInvalidField([{ txt: { v: 'a', ft: {}, tip: '' } }])).toEqual([
    { txt: { v: 'a' } },
  ]);
});

test("the server's clock counts, once it is known", () => {
  vi.useFakeTimers({ now: 1_700_000_000_600 });
  // 600 milliseconds past the second give the next full second, so the fraction isn't simply cut
  // off.
  expect(getCurrTs()).toBe(1_700_000_001);
  fakePage({ serverTime: 42 });
  expect(getCurrTs()).toBe(42);
});

test('reactions need the number 1 in the settings', () => {
  expect(isOpenEmojiReply()).toBe(false);
  fakePage({ company: { switch_conf: { emoji_reaction: 1 } } });
  expect(isOpenEmojiReply()).toBe(true);
});

test('a message can be passed on whatever stands in the place of its items', () => {
  // The first three aren't lists and count as empty ones. The fourth is a list whose null still
  // takes a place, hence one empty item.
  const damaged = [null, 7, 'x', [null]].map((dt) => ({ dt: dt as unknown as WireItem[] }));
  expect(damaged.map(({ dt }) => filterDtInvalidField(dt))).toEqual([[], [], [], [{}]]);
  expect(damaged.map(({ dt }) => dt2cliendDt(dt).length)).toEqual([0, 0, 0, 1]);
});

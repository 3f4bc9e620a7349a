// @vitest-environment jsdom
import { afterEach, expect, test } from 'vitest';
import { clearPage, fakePage } from '../page/page.fake';
import { type TipItem, tipsEvents } from './tips';

afterEach(clearPage);

/**
 * The name doubles as the uid, so 'me' in a list is the current user that `tip` passes.
 */
const people = (...names: string[]) => names.map((n) => ({ uid: n, n }));
/**
 * `item` is spread last, so that a case can replace the sender, or take it away with `sender:
 * undefined`.
 */
const tip = (event: string, item: Partial<TipItem>) =>
  tipsEvents[event]?.({ uid: 'me', sender: { uid: 'a', n: 'A' }, ...item });

const me = { uid: 'me', name: 'M' };

// A notify of `{senderName} A$&B` has to come out as written: neither the placeholder nor the
// pattern `$&` may be expanded inside a value. The invite cases fix the cut: 1 to 4 show three
// names and 等4人, while 1, 2, 3 and the user show all four.
test.each<[string, Partial<TipItem>, string]>([
  ['create', {}, 'A创建了一个群聊'],
  ['create', { sender: me }, '你创建了一个群聊'],
  ['updateName', { notify: '{senderName} A$&B' }, 'A重新命名了群聊名称：{senderName} A$&B'],
  ['invite', { sender: me, receiver: people('1', '2', '3', '4') }, '你邀请1、2、3等4人加入了群聊'],
  ['invite', { receiver: people('1', '2', 'me') }, 'A邀请你、1、2加入了群聊'],
  ['invite', { receiver: people('1', '2', '3', 'me') }, 'A邀请你、1、2、3等4人加入了群聊'],
  ['transferOwner', { receiver: people('1') }, 'A将1指定为该群的群主'],
  ['applyJoinURL', { receiver: people('1') }, '1扫描A分享的二维码加入了群'],
  ['applyJoinURL', { receiver: people('1'), sender: undefined }, '1扫描二维码加入了群'],
  ['updateAtAll', { notify: '1' }, '本群已开启仅群主和管理员可@所有人'],
  [
    'conferenceEnd',
    { time: { h: '00', m: '05', s: '09' } },
    'A发起的会议已退出，会议时长 00:05:09',
  ],
  ['conferenceReject', { sender: me }, '对方已拒绝'],
  ['conferenceReject', {}, '已拒绝A的会议'],
  ['accountDisable', {}, '该账号已停用'],
])('%s with %j', (event, item, text) => expect(tip(event, item)).toBe(text));

test('people are called what the user calls them', () => {
  fakePage({ aliases: { a: { alias: '阿A' }, 1: { alias: '老一' } } });
  // Person 2 has no alias and keeps the written name.
  expect(tip('kick', { receiver: people('1', '2') })).toBe('阿A将老一、2移出了群聊');
});

test('somebody who has just joined is called as it is written, and nobody by a whole sentence', () => {
  const joined = [{ uid: '1', n: 'Aleksandra Wojciechowska' }];
  expect(tip('invite', { receiver: joined })).toBe('A邀请Aleksandra Wojciechowska加入了群聊');
  const notice = '系统通知：密码已过期，'.repeat(9);
  const made = tip('search', { receiver: [{ uid: '2', n: notice }] });
  // The written name has 99 characters, and 30 of them are shown.
  expect(made).toBe(`${notice.slice(0, 30)}通过搜索加入该群`);
  fakePage({ users: { 2: { name: '李四' } } });
  // Once the user is known, the stored name wins over the written one.
  expect(tip('search', { receiver: [{ uid: '2', n: notice }] })).toBe('李四通过搜索加入该群');
});

// @vitest-environment jsdom
import { afterEach, expect, test } from 'vitest';
import { clearPage, fakePage } from '../page/page.fake';
import type { MessageBody } from '../types';
import { messageFormat, type SummaryOptions } from './index';

// What one test sets with `fakePage`, such as aliases or stickers, mustn't reach the next.
afterEach(clearPage);

/**
 * `more` is spread last, so a test can add `originSesName` or replace the sender.
 */
const body = (
  type: string | number,
  dt: MessageBody['dt'],
  more: MessageBody = {},
): MessageBody => ({
  r: { type },
  dt,
  u: { uid: '7', n: '李四' },
  ...more,
});
const summary = (msg: MessageBody, options: Partial<SummaryOptions> = {}) =>
  messageFormat({ msg, ...options }).text;

const hello = body(1, [{ txt: { v: 'hello' } }]);
/**
 * With '2' the sender is put in front; with '1' the line stays bare.
 */
const group = { sessionType: '2' };

test('in a group the sender stands first', () => {
  fakePage({ aliases: { 7: { alias: '小李' } } });
  expect(summary(hello)).toBe('hello');
  expect(summary(hello, { sessionType: '1' })).toBe('hello');
  expect(summary(hello, group)).toBe('李四：hello');
  expect(summary(hello, { ...group, userInfo: { sendName: '李' } })).toBe('李：hello');
  // The alias counts only when it is asked for: the same page data gives 李四 above.
  expect(summary(hello, { ...group, showAlias: true })).toBe('小李：hello');
  // The dash stands in for a missing name, so that the line doesn't begin with a colon.
  expect(summary({ ...hello, u: {} }, group)).toBe('-：hello');
});

test('folded groups name the group, folded apps the app', () => {
  const folded = { ...hello, originSesName: '项目组' };
  // The id decides before the session type does, so the group's name stands here and not 李四.
  expect(summary(folded, { id: '-222', ...group })).toBe('项目组：hello');
  expect(summary(hello, { id: '-222' })).toBe('hello');
  expect(summary(hello, { id: '-333', sessionType: '3' })).toBe('李四：hello');
  // A tip puts the group's name in front by itself and ignores the prefix, so the name must appear
  // just once.
  const tip = body(11, [{ tips: { content: { event: 'notFriend' } } }], {
    originSesName: '项目组',
  });
  expect(summary(tip, { id: '-222' })).toBe('项目组：对方不是你的联系人');
});

// The event 'constructor' makes sure that an inherited property isn't taken for a tip text. For
// type 12 the line depends on the filled fields: head and body give [群公告] x, a title alone gives
// 审批, and nothing gives [应用消息]. Type 19 joins one piece for each item.
test.each([
  [16, [{ conference: {} }], '[未知消息]'],
  [undefined, undefined, '[未知消息]'],
  [4, [{ img: { mid: 'm' } }], '[图片]'],
  [4, [{ img: { mid: 's' } }], '[微笑]'],
  [4, [{ img: { sticker: '1', tag: '加油' } }], '[加油]'],
  [7, [{ location: { place: '西湖', address: '杭州' } }], '[位置] 西湖(杭州)'],
  [8, [{ link: { title: 'News' } }], '[Link] News'],
  [10, [{ nameCard: { n: '王五' } }], '李四向你推荐了王五'],
  [11, [{ tips: { content: { event: 'constructor' } } }], '未知消息类型'],
  [12, [{ attachment: { platformSupport: 1 } }], '收到不支持的消息，请在手机端查看'],
  [12, [{ attachment: { head: { text: '群公告' }, body: { content: 'x' } } }], '[群公告] x'],
  [12, [{ attachment: { body: { title: '审批' } } }], '审批'],
  [12, [{ attachment: {} }], '[应用消息]'],
  [13, [{ file: { n: 'a.pdf' } }], '[文件] a.pdf'],
  [14, [{ reference: { txt: { v: 'yes' } } }], 'yes'],
  [15, [{ call: { txt: { v: 'now' } } }], '[强通知] now'],
  [17, [{ combine: { sum: ['a'] } }], '[聊天记录]'],
  [18, [{ miniapp: { title: '打卡' } }], '[小程序] 打卡'],
  [19, [{ txt: { v: 'see ' } }, { img: {} }, { file: {} }], 'see [图片][未知消息]'],
  [19, [], '[图文]'],
])('a message of type %s', (type, dt, text) => {
  // The one known sticker makes the `mid` 's' read [微笑], while 'm' stays [图片].
  fakePage({ stickers: [{ mid: 's', name: '微笑' }] });
  expect(summary(body(type as number, dt as MessageBody['dt']))).toBe(text);
});

// An empty text keeps its empty line, while a text item that can't be read gets the line for
// unknown messages. Wrong shapes, such as a string for `dt`, mustn't throw.
test.each([
  [undefined, '[未知消息]'],
  [{ r: null }, '[未知消息]'],
  [{ r: { type: 1 } }, '[未知消息]'],
  [{ r: { type: 1 }, dt: [null] }, '[未知消息]'],
  [{ r: { type: 1 }, dt: 'x', client_dt: 5 }, '[未知消息]'],
  [{ r: { type: 1 }, dt: [{ txt: { v: '' } }] }, ''],
  [{ r: { type: 7 }, dt: [{ location: { address: {} } }] }, '[位置] '],
  [{ r: { type: 11 }, dt: {} }, '未知消息类型'],
  [{ r: { type: 19 }, dt: [null, 3], client_dt: {} }, '[未知消息][未知消息]'],
])('a damaged message %j has a calm line', (msg, text) => {
  expect(summary(msg as MessageBody)).toBe(text);
});

test('a message that is being sent has client items only', () => {
  // There is no `dt`, so the content has to come from `client_dt`. `item` is spread last: the last
  // case replaces the key 'x' by a real one.
  const sent = (type: string, item: object): MessageBody => ({
    r: { type },
    client_dt: [{ key: 'x', ...item }],
  });
  expect(summary(sent('1', { val: 'hi' }))).toBe('hi');
  expect(summary(sent('13', { name: 'a.pdf' }))).toBe('[文件] a.pdf');
  expect(summary(sent('19', { key: 'img' }))).toBe('[图片]');
});

test('the own name card reads differently, and can be hidden', () => {
  const card = body(10, [{ nameCard: { n: '王五' } }]);
  // The sender in `body` is '7', so this user wrote the card, and the group prefix is left out.
  expect(summary(card, { ...group, userInfo: { uid: '7' } })).toBe('你推荐了王五');
  // A hidden card keeps the sender and loses the name of the recommended person.
  expect(summary(card, { ...group, hideCard: true })).toBe('李四：[名片]');
});

test('for comparing, the content counts', () => {
  const image = body(4, [{ img: { mid: 'm', sticker: '1' } }]);
  expect(summary(image, { assimilate: true })).toBe('[图片]m');
  const card = body(12, [{ attachment: { summary: 'a', body: { title: 'b' } } }]);
  // Summary and title both count, each closed by a line break.
  expect(summary(card, { assimilate: true })).toBe('[应用消息]a\nb\n');
});

test('bodies whose fields are not what they should be still have a summary', () => {
  // Types 0 to 20 with five items each make 105 calls, unknown types among them. The group option
  // makes the prefix run too, here without a sender.
  for (let type = 0; type < 21; type += 1) {
    for (const item of [null, 5, {}, { txt: null }, { tips: { sender: 3, receiver: {} } }]) {
      const msg = { r: { type }, dt: [item], client_dt: [item] } as unknown as MessageBody;
      expect(typeof summary(msg, group)).toBe('string');
    }
  }
});

// @vitest-environment jsdom
import { afterEach, expect, test } from 'vitest';
import { clearPage, fakePage } from '../../shared/page/page.fake';
import { matchGroupMember } from './match';
import { pinyin } from './pinyin';

afterEach(clearPage);

// Signs and characters without a reading are dropped: the space and the dot in '曾 乐·Amy2' vanish,
// and '張三' keeps only 'San'.
test.each([
  ['张三', 'ZhangSan'],
  ['欧阳明明', 'OuYangMingMing'],
  ['曾 乐·Amy2', 'ZengLeAmy2'],
  ['吕祎珅', 'LvYiShen'],
  ['張三', 'San'],
])('%s reads %s', (name, reading) => {
  expect(pinyin.get(name, 'firstToUpperCase')).toBe(reading);
});

// 'zs' matches the initials ZS and 'angsa' runs across both syllables of ZhangSan, while 'zhang
// san' fails because the reading has no space.
test.each([
  ['zs', true],
  ['ZHANGS', true],
  ['angsa', true],
  ['三', true],
  ['zhang san', false],
  // The account as it is written, the alias as the name.
  ['ho.77', true],
  ['xm', true],
  ['.', true],
  ['(', false],
])('"%s" finds 张三, whom the user calls 小明: %s', (keyword, isFound) => {
  fakePage({ aliases: { 5: { alias: '小明' } } });
  expect(matchGroupMember({ uid: '5', name: '张三', account: 'Ho.77' }, keyword)).toBe(isFound);
});

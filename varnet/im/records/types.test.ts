// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { typesConf } from '../favourites/types';
import { typeFilters } from './types';

test('pictures in texts are found among the pictures, and only groups have notices', () => {
  const filters = typeFilters(true).map(({ title, value }) => `${title} ${value}`);
  expect(filters).toEqual([
    '全部 null',
    '文件 13',
    '图片 4,19',
    '视频 6',
    '语音 5',
    '链接 8',
    '位置 7',
    '小程序 18',
    '聊天记录 17',
    '公告 12',
  ]);
  expect(typeFilters(false)).toEqual(typeFilters(true).slice(0, -1));
});

test('favourites tell pictures in texts from others, and can hold no notice', () => {
  expect(typesConf().map(({ name }) => name)).toEqual(
    '全部 文件 图片 图文 视频 语音 链接 位置 小程序 聊天记录'.split(' '),
  );
});

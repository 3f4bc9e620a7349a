// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { isFile } from './items';
import { readItem } from './reading';

const GIB = 2 ** 30;

test.each([
  ['of exactly 2 GiB goes', 2 * GIB, undefined],
  ['of one byte more is refused', 2 * GIB + 1, '超出最大传输2G的限制，无法发送'],
])('a file %s', async (_what, size, sizeErr) => {
  const file = new File(['a'], 'film.mp4', { type: 'video/mp4' });
  // A File takes its size from its content, so an own property hides the getter and spares the
  // test two gibibytes of memory. The type makes proveReadable accept it unread.
  Object.defineProperty(file, 'size', { value: size });
  const found = await readItem(file, () => false);
  expect(isFile(found)).toBe(!sizeErr);
  expect('sizeErr' in found ? found.sizeErr : undefined).toBe(sizeErr);
});

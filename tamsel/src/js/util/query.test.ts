import { expect, test } from 'vitest';
import { getGash, getParam } from './query';

test('an address is read as far as it makes sense', () => {
  expect(getParam('//h/?debug=1&a=b=c+d%21&=x&y&debug=2&bad=%#e=1')).toEqual({
    debug: '2',
    'a=b': 'c d!',
    bad: '%',
  });
  expect(getParam('//h/#a=1')).toEqual({});
  expect([getGash('//h/#a+b%21#c'), getGash('//h/')]).toEqual(['a b!#c', undefined]);
});

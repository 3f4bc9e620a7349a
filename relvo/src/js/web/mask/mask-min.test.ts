import { expect, it } from 'vitest';
import { MaskMin } from './mask-min';

class Table extends MaskMin {
  UID = 1;
  NAME = 2;
}
const table = new Table();
const entry = (mask: string, value: string) => ({
  type: '1',
  mask,
  mask_value: { value_64: value },
});

it.each([
  [['uid', 'name'], 3],
  [['UID'], 1],
  [{ uid: true, name: false }, 1],
  [[], '0'],
  [['constructor'], '0'],
  [{ name: '' }, '0'],
  [undefined, 3],
  ['uid', 3],
])('Get(%j) is %j', (selection, mask) => {
  expect(table.Get(selection)).toBe(mask);
});

it('tells the state of a mask word', () => {
  const states = ['3', '', undefined, 'x', '4563402753'].map((sum) => table.GetState(sum));
  const none = { uid: '0', name: '0' };
  expect(states).toEqual([{ uid: '1', name: '1' }, none, none, none, { uid: '1', name: '0' }]);
  expect([table.isState(2, 'Name'), table.isState(2, 'avatar')]).toEqual([true, false]);
});

it('reads the entries of an answer', () => {
  expect(table.GetObj([entry('1', '77'), entry('999', '5'), null])).toEqual({ uid: '77' });
  expect(table.GetObj([], '3', { uid: '9' })).toEqual({ uid: '9', name: '' });
  expect(table.GetObj([entry('999', '5')])).toEqual({});
  expect(table.GetObj([entry('2', '8')], '1', { uid: '9' })).toEqual({ name: '8' });
  expect(table.GetObj({ foreign: true })).toEqual({});
});

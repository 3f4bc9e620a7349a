// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { settle } from '../../../../test/settle';
import { Message } from '../message';
import { PickerModel } from './model';
import type { PickerItem, TreeProps } from './types';

const person = (key: string): PickerItem => ({ key, name: key, itemType: 'user' });
/**
 * With `childrenNumber` 3, a department weighs three people against the limit, whatever `children`
 * holds.
 */
const dept = (key: string, children?: PickerItem[]): PickerItem => ({
  key,
  name: key,
  itemType: 'dept',
  isChildren: true,
  childrenNumber: 3,
  children,
});

function start(props: TreeProps) {
  const model = new PickerModel(props);
  model.subscribe(() => {});
  const chosen = () => model.selectedData.list.map(({ key }) => key);
  return { model, chosen };
}

/**
 * Reads the root from the model at each call, so a test sees its present state, and fails clearly
 * if there is none.
 */
const root = (model: PickerModel, at = 0) => {
  const item = model.roots[at];
  if (!item) throw new Error('There is no such root');
  return item;
};

test('whoever would exceed the limit is refused, and nothing else changes', () => {
  // Replaced so that no message is drawn. The result has to be a function with a `refresh` to fit
  // the type of `warning`.
  const warn = vi
    .spyOn(Message, 'warning')
    .mockReturnValue(Object.assign(() => {}, { refresh() {} }));
  const { model, chosen } = start({
    max: '4',
    tree: [dept('a', [person('1')]), dept('b'), person('2')],
  });
  // `a` takes 3 of the 4 places. `b` would make 6 and is refused, but the person after it still
  // fits: 3 + 1 = 4.
  for (const item of model.roots) model.onCheck(item);
  expect(chosen()).toEqual(['a', '2']);
  expect(model.list.get('b')?.typeChecked).toBe(0);
  expect(warn).toHaveBeenCalledWith({ content: '超过可选最大值(4)' });
});

const recent = { key: 'r', name: 'r', isCheckedShow: false, children: [person('1')] };

test('roots that come late leave what was chosen before', () => {
  const props: TreeProps = { uc: 1, treeBefore: [recent] };
  const { model, chosen } = start(props);
  model.onCheck(person('1'));
  // The new `uc` comes with a tree and a `selectedList`. The listed `9` goes first, and the person
  // chosen earlier is kept behind it.
  model.update({ ...props, uc: 2, tree: [person('1'), person('2')], selectedList: ['9'] });
  expect(chosen()).toEqual(['9', '1']);
  // An empty tree under the same `uc` must not take the choice away, though no root shows it any
  // more.
  model.update({ ...props, uc: 2, tree: [] });
  expect(chosen()).toEqual(['9', '1']);
});

test('of one choice there is always one left', () => {
  const { model, chosen } = start({ type: 'radio', tree: [person('1'), person('2')] });
  model.onCheck(person('1'));
  // This key is in no root, as with a hit of a search. It can be chosen all the same, and the next
  // choice must displace it.
  model.onCheck(person('hit'));
  model.onCheck(person('2'));
  // A second press on the chosen row doesn't clear it.
  model.onCheck(person('2'));
  expect(chosen()).toEqual(['2']);
});

test('who stays in the group can neither be removed nor found and added again', () => {
  // `isDel: false` marks an entry that must stay. It shares its key with the person inside
  // department `a`, so both count as one.
  const self = { key: '1', name: 'self', isDel: false };
  const { model, chosen } = start({
    tree: [dept('a', [person('1')])],
    selectedList: [self],
    disableKeys: ['3'],
  });
  // `1` is chosen already and stays as it is, `2` is added, and `3` is refused because it is
  // disabled.
  for (const key of ['1', '2', '3']) model.onCheck(person(key));
  expect(chosen()).toEqual(['1', '2']);
  model.onAllClear();
  expect(chosen()).toEqual(['1']);
});

test('a department that stands for its people is sent as them, or not at all', async () => {
  // `b` lies inside `a`, so replacing `a` by its people takes a second load. `false` is the answer
  // for a department that can't be loaded.
  const loads: Record<string, PickerItem[] | false> = {
    a: [person('1'), dept('b')],
    b: [person('2')],
    lost: false,
  };
  const onSelectedChange = vi.fn();
  const onExpand = async ({ key }: PickerItem) => loads[key];
  const { model, chosen } = start({
    deptFlat2Users: true,
    onExpand,
    onSelectedChange,
    tree: [dept('a'), dept('lost')],
  });
  for (const item of model.roots) model.onCheck(item);
  // Both departments are still being resolved right after the presses; the count falls back to 0
  // when the loads have ended.
  expect(model.flattening).toBe(2);
  await vi.waitFor(() => expect(model.flattening).toBe(0));
  // No department is left: `a` and `b` have become their people, and `lost` has dropped out.
  expect(chosen()).toEqual(['1', '2']);
  expect(onSelectedChange.mock.lastCall?.[0].list).toHaveLength(2);
});

test('a department that can’t be loaded closes again, and tries anew', async () => {
  // The first load fails and the second succeeds, so the test passes only if the failure isn't
  // kept and `onExpand` is called again.
  const onExpand = vi
    .fn()
    .mockResolvedValueOnce(false)
    .mockResolvedValueOnce([person('1')]);
  const { model } = start({ onExpand, tree: [dept('a'), dept('b')] });
  const isOpen = () => model.getDataState('a', [0])?.expand;
  model.onExpand(root(model));
  // The row is marked as loading at once, before the answer is there.
  expect(model.list.get('a')?.loading).toBe(true);
  await settle();
  // The failure both closes the department and ends the loading mark, which leaves it ready for
  // the next try.
  expect([isOpen(), model.list.get('a')?.loading]).toEqual([false, false]);
  model.onExpand(root(model));
  await settle();
  expect([isOpen(), root(model).children?.length]).toEqual([true, 1]);
});

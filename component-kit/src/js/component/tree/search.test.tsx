// @vitest-environment jsdom
import { fireEvent } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { Picker } from './picker';

// Keys 1, 1, 2 and again 1 make four options. A cursor that found its line by key alone would fall
// back to the first twin and never get beyond the second.
test('the keys pass somebody who was found twice', async () => {
  const hits = [
    { title: 'A', children: ['1', '1', '2'].map((key) => ({ key, name: `user ${key}` })) },
    { title: 'B', children: [{ key: '1', name: 'user 1' }] },
  ];
  draw(
    <Picker
      tree={[{ key: '0', name: 'Corp' }]}
      onSearchChange={(val, show) => show({ val, hits })}
    />,
  );
  const field = document.querySelector('input');
  if (!field) throw new Error('The picker has no search field');
  fireEvent.change(field, { target: { value: 'user' } });
  const reached = () =>
    [...document.querySelectorAll('[role=option]')].findIndex((hit) =>
      hit.classList.contains('seled-js'),
    );
  await vi.waitFor(() => expect(reached()).toBe(0));
  // The class is read right after each press, so the cursor has to have moved by then. The third
  // step also crosses the title of group B, which is no option and isn't counted.
  const way = [1, 2, 3].map(() => {
    fireEvent.keyDown(field, { key: 'ArrowDown' });
    return reached();
  });
  expect(way).toEqual([1, 2, 3]);
});

test.each([
  ['takes the caret once its people are there', '.tree-main', 'input'],
  ['leaves the keys to the button that the user has gone to', '.tree-tool', '.tree-tool'],
])('a picker that was loading %s', async (_what, meanwhile, then) => {
  const { redraw } = draw(<Picker tree={[]} />);
  // The search field looks at the focus only when it mounts, so the focus is placed before the
  // redraw brings the tree.
  document.querySelector<HTMLElement>(meanwhile)?.focus();
  redraw(<Picker tree={[{ key: '0', name: 'Corp' }]} />);
  await vi.waitFor(() => expect(document.querySelector('input')).not.toBeNull());
  expect(document.activeElement).toBe(document.querySelector(then));
});

// @vitest-environment jsdom
import { fireEvent } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { Picker } from './picker';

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
  const way = [1, 2, 3].map(() => {
    fireEvent.keyDown(field, { key: 'ArrowDown' });
    return reached();
  });
  expect(way).toEqual([1, 2, 3]);
});

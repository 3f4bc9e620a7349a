// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { isEnter, useTyped } from './use-typed';

/**
 * A controlled field built on `useTyped` reports its words to `take` and a finishing Enter to
 * `submit`. The test plays an input method's steps, then plain typing, and counts the calls of
 * both mocks.
 */
const take = vi.fn();
const submit = vi.fn();

function Field() {
  const [value, setValue] = useState('');
  const typed = useTyped(value, (words) => {
    take(words);
    setValue(words);
  });
  return <input {...typed} onKeyDown={(event) => isEnter(event) && submit()} />;
}

test('of an input method, the words count and not the way to them', () => {
  render(<Field />);
  const field = screen.getByRole<HTMLInputElement>('textbox');
  for (const value of ['l', "li's", "li'si"]) {
    // `take` isn't called here, so the state behind the field stays ''; the steps show only
    // because `useTyped` holds them as unfinished.
    fireEvent.input(field, { target: { value }, isComposing: true });
    expect(field.value).toBe(value);
  }
  fireEvent.keyDown(field, { key: 'Enter', isComposing: true });
  fireEvent.input(field, { target: { value: '李四' }, isComposing: true });
  expect([take, submit].map(({ mock }) => mock.calls.length)).toEqual([0, 0]);
  fireEvent.compositionEnd(field);
  expect(take.mock.calls).toEqual([['李四']]);
  // Without `isComposing` the words reach `take` at once, with no compositionend needed.
  fireEvent.input(field, { target: { value: '李四 1' } });
  fireEvent.keyDown(field, { key: 'Enter' });
  expect(take).toHaveBeenLastCalledWith('李四 1');
  expect(submit).toHaveBeenCalledOnce();
});

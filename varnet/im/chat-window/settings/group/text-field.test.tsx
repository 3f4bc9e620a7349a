// @vitest-environment jsdom
import { act, cleanup, render, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { TextField } from './text-field';

afterEach(cleanup);

test('a field that was left with a refused name leaves the keys to the next one', async () => {
  const fields = () => (
    <>
      <TextField value="a" label="name" save={async () => false} onClose={() => {}} />
      <input aria-label="search" />
    </>
  );
  const { rerender } = render(fields());
  expect(document.activeElement).toBe(screen.getByLabelText('name'));
  await act(async () => screen.getByLabelText('search').focus());
  rerender(fields());
  expect(document.activeElement).toBe(screen.getByLabelText('search'));
});

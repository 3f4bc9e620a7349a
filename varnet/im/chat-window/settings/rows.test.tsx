// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { SwitchRow } from './rows';

afterEach(cleanup);

test('a switch shows the choice at once, and afterwards what is stored', async () => {
  // Read when the switch calls `onChange`, so the test can change the answer without rendering
  // again.
  let isTaken = true;
  const row = (checked: boolean) => (
    <SwitchRow title="a" checked={checked} onChange={async () => isTaken} />
  );
  const { rerender } = render(row(false));
  const shown = () => screen.getByRole('switch').getAttribute('aria-checked');
  const press = () => act(async () => void fireEvent.click(screen.getByRole('switch')));
  await press();
  // `checked` is still false here; the switch shows the user's choice.
  expect(shown()).toBe('true');
  // The stored value catches up, which ends the choice. If it were kept, it would count again at
  // the next `false` and show 'true'.
  rerender(row(true));
  // Somebody else has switched it off.
  rerender(row(false));
  expect(shown()).toBe('false');
  isTaken = false;
  await press();
  expect(shown()).toBe('false');
});

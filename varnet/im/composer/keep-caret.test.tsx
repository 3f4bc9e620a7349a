// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { keepCaret } from './keep-caret';

// Without this the elements of one case would remain, and `getByTestId` would find two with the
// same id in the next.
afterEach(cleanup);

test.each([
  ['keeps the focus in the text', 'text', 'tool', true],
  ['lets another field be left, which saves it', 'field', 'tool', false],
  ['gives the focus to what opens a menu', 'text', 'menu', false],
])('a press on a tool %s', (_, focused, pressed, isKept) => {
  render(
    <>
      <div data-testid="text" tabIndex={-1} />
      <input data-testid="field" />
      <div role="toolbar" onMouseDown={keepCaret}>
        <button type="button" data-testid="tool" />
        <button type="button" data-testid="menu" aria-haspopup="menu" />
      </div>
    </>,
  );
  screen.getByTestId(focused).focus();
  // `fireEvent` returns false when the default was prevented. A prevented press is what keeps the
  // focus, hence the negation.
  expect(fireEvent.mouseDown(screen.getByTestId(pressed))).toBe(!isKept);
});

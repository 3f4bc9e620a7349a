// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { Guard } from './guard';

afterEach(cleanup);

/**
 * `String` throws a TypeError for `{ toString: 1 }`, so drawing fails inside the guard.
 */
const Message = ({ text }: { text: unknown }) => <p>{String(text)}</p>;

/**
 * Positions serve as keys, so a rerender keeps each guard and its failed state; only the changed
 * `of` brings the second place back.
 */
const list = (messages: readonly unknown[]) =>
  messages.map((text, at) => (
    <Guard key={String(at)} of={text} other={<p>?</p>}>
      <Message text={text} />
    </Guard>
  ));

test('what can’t be drawn costs its own place alone, until it is something else', () => {
  // Keeps the expected error reports out of the test's output.
  vi.spyOn(console, 'error').mockReturnValue();
  const shown = () => screen.getAllByRole('paragraph').map(({ textContent }) => textContent);
  const { rerender } = render(list(['a', { toString: 1 }, 'c']));
  expect(shown()).toEqual(['a', '?', 'c']);
  rerender(list(['a', 'b', 'c']));
  expect(shown()).toEqual(['a', 'b', 'c']);
});

// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { EscapeStack, escStack } from './esc-stack';

/**
 * Switches the stack on first, since `on` ignores everything while `disable` is true. The names
 * only set how many mocks are made. Each registers at the front, so the last one named is the
 * newest.
 */
function stackOf(...names: string[]) {
  const stack = new EscapeStack();
  stack.disable = false;
  const closes = names.map(() => vi.fn());
  for (const close of closes) stack.on(close);
  return { stack, closes };
}

test('Esc reaches the newest only, and the next one once it is gone', () => {
  const { stack, closes } = stackOf('dialog', 'menu');
  const [dialog, menu] = closes;
  stack.emit();
  expect(menu).toHaveBeenCalledTimes(1);
  expect(dialog).not.toHaveBeenCalled();
  // `emit` leaves the function in the list, so without this the second Esc would reach `menu`
  // again.
  if (menu) stack.off(menu);
  stack.emit();
  expect(dialog).toHaveBeenCalledTimes(1);
});

test('registering again moves to the front; "push" waits behind all others', () => {
  const { stack, closes } = stackOf('dialog', 'menu');
  const [dialog] = closes;
  const window = vi.fn();
  stack.on(window, 'push');
  if (dialog) stack.on(dialog);
  // Three and not four, because `on` takes the old entry of `dialog` out before adding it. The
  // order is now dialog, menu, window.
  expect(stack.evt.get('esc')).toHaveLength(3);
  stack.emit();
  expect(dialog).toHaveBeenCalled();
  expect(window).not.toHaveBeenCalled();
});

test('what opened while the stack was off stays unregistered', () => {
  const { stack } = stackOf();
  const close = vi.fn();
  stack.disable = true;
  stack.on(close);
  stack.disable = false;
  stack.emit();
  expect(close).not.toHaveBeenCalled();
});

test('the key works through the page', () => {
  escStack.disable = false;
  const close = vi.fn();
  escStack.on(close);
  // The listener on the document calls `emit` without passing the event on, hence the check for no
  // arguments.
  document.dispatchEvent(new KeyboardEvent('keydown', { keyCode: 27 }));
  expect(close).toHaveBeenCalledWith();
});

// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { settle } from '../../../../test/settle';
import { Message } from './index';

// Other clocks, such as `setInterval` and `Date`, stay real.
vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });

/** Lets React draw after each step of the clock, as it does between two real timers. */
async function pass(ms: number) {
  for (let left = ms; left > 0; left -= 50) {
    vi.advanceTimersByTime(Math.min(left, 50));
    await settle();
  }
}

/**
 * An `inert` box is still in the document but no longer counts as shown.
 */
const shown = () =>
  [...document.querySelectorAll('.kv-message-notice-wrap')]
    .filter((box) => !box.hasAttribute('inert'))
    .map((box) => box.textContent);

// Toasts outlive a test: the first one ends with 'later' on screen. Ten seconds let such leftovers
// run out.
beforeEach(() => pass(10_000));

it('shows toasts one below the other, each for its time', async () => {
  const onClose = vi.fn();
  Message.success({ content: 'saved', duration: 1.5, onClose });
  Message.info({ content: 'sent' });
  Message.none({ content: 'later', delay: 1 });
  await pass(50);
  expect(shown()).toEqual(['saved', 'sent']);
  expect(document.querySelectorAll('.kv-icon')).toHaveLength(1);
  // At 1.5 s 'saved' has timed out but is still on its way out; its `onClose` waits until it has
  // gone.
  await pass(1450);
  expect(shown()).toEqual(['sent', 'later']);
  expect(onClose).not.toHaveBeenCalled();
  await pass(500);
  expect(onClose).toHaveBeenCalledOnce();
  // At 3 s 'sent' has had its time, while 'later', which came a second after it, has some left.
  await pass(1000);
  expect(shown()).toEqual(['later']);
});

it('stays until it is closed when it has no time', async () => {
  const onClose = vi.fn();
  const close = Message.error({ content: 'offline', duration: 0, onClose });
  await pass(10_000);
  expect(shown()).toEqual(['offline']);
  close();
  await pass(100);
  expect(document.querySelector('.kv-message-notice-wrap')).toBeNull();
  // The key is no longer found, so a second close does nothing.
  close();
  await pass(100);
  expect(onClose).toHaveBeenCalledOnce();
});

it('slides out without a word when closed quietly', async () => {
  const onClose = vi.fn();
  const close = Message.warning({ content: 'slow', onClose });
  await pass(50);
  close(true);
  // A quiet close leaves the box in place while it slides: still there after 400 ms, gone by 500.
  await pass(400);
  expect(document.querySelector('.kv-message-notice-wrap')?.textContent).toBe('slow');
  await pass(100);
  expect(document.querySelector('.kv-message-notice-wrap')).toBeNull();
  expect(onClose).not.toHaveBeenCalled();
});

it('starts its time anew, and shows even when closed too early', async () => {
  const close = Message.info({ content: 'typing', duration: 1 });
  // Even without a delay a toast is added in a `setTimeout`, so this close finds nothing to
  // remove.
  close();
  await pass(800);
  // The second now runs from 800 to 1800 ms: the toast still shows at 1600 and is gone by 1900.
  close.refresh();
  await pass(800);
  expect(shown()).toEqual(['typing']);
  await pass(300);
  expect(shown()).toEqual([]);
});

/*
 * Closes fake windows and checks which of them end up hidden. Each runs on real timers: 100 ms for
 * the page, then at least 300 ms to settle, so a window can be shown again in either wait.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { FakeWindow } from '../../fakes';
import { closeToHide } from './close-to-hide';
import { plCustomizedShow } from './show-hide';

/** A window whose close button was just pressed. */
function closed() {
  const hide = vi.fn();
  const window = Object.assign(new FakeWindow(), {
    hide,
    focus: vi.fn(),
    isMinimized: () => false,
    isVisible: () => true,
  }).asWindow();
  closeToHide(window, { closeToHideDelay: 100 });
  window.emit('close', { preventDefault: vi.fn() });
  return { window, hide };
}

test('a closed window hides, unless somebody wants it again before', async () => {
  const wantedAtOnce = closed();
  plCustomizedShow(wantedAtOnce.window);
  const wantedLater = closed();
  // 150 ms is past the page's 100 but within the settling time, so this covers the last check
  // before hiding.
  await wait(150);
  plCustomizedShow(wantedLater.window);

  const unwanted = closed();
  // This window was closed last, so once it has hidden, the waits of the other two are over as
  // well.
  await vi.waitFor(() => expect(unwanted.hide).toHaveBeenCalledOnce());
  // They were closed first.
  expect(wantedAtOnce.hide).not.toHaveBeenCalled();
  expect(wantedLater.hide).not.toHaveBeenCalled();
});

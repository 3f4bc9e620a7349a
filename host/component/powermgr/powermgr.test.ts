/*
 * Reports power changes to a PowerManager and checks that it holds one blocker on mains power and
 * none on battery.
 */
import { powerMonitor, powerSaveBlocker } from 'electron';
import { expect, test, vi } from 'vitest';
import { PowerManager } from '.';

const power = powerMonitor as unknown as typeof import('desktop').powerMonitor;

test('the system stays awake on mains power alone', async () => {
  const manager = new PowerManager();
  await vi.waitFor(() => expect(manager.psbId).toBe(0));
  power.report('on-battery');
  expect(manager.psbId).toBe(-1);
  expect(powerSaveBlocker.isStarted(0)).toBe(false);
  power.report('on-ac');
  power.report('on-ac');
  // The second report stops blocker 1 before it starts blocker 2, so repeated reports don't pile
  // up.
  expect(manager.psbId).toBe(2);
  expect([1, 2].map((id) => powerSaveBlocker.isStarted(id))).toEqual([false, true]);
});

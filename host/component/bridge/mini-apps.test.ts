/*
 * Checks with real timers that a burst of links opens one mini-app and that the next link waits
 * out the second.
 */
import { expect, test, vi } from 'vitest';
import { fakeMain } from '../../fakes';
import { miniAppOperations } from './mini-apps';

test('links open one mini-app in a second, also when the clock is set back', async () => {
  const openMiniApp = vi.fn(async () => ({ errCode: 0 }));
  const { openMiniAppFull } = miniAppOperations(fakeMain({ bridge: { openMiniApp } }));
  const begin = performance.now();
  // The first request is still waiting when the others arrive, so they are dropped.
  await Promise.all(['1', '2', '3'].map((appId) => openMiniAppFull({ appId })));
  expect(openMiniApp.mock.calls).toEqual([[{ appId: '1' }]]);
  // The spacing must not depend on the wall clock.
  vi.spyOn(Date, 'now').mockReturnValue(0);
  void openMiniAppFull({ appId: '4' });
  await vi.waitFor(() => expect(openMiniApp).toHaveBeenLastCalledWith({ appId: '4' }), 5000);
  expect(performance.now() - begin).toBeGreaterThan(990);
});

import { expect, test, vi } from 'vitest';
import { Tab } from './engine/tab';
import { BrowserWindow } from './window';

vi.mock('./engine/flags', async (original) => ({ ...(await original()), isHeadless: false }));

/** The engine's window, which the user changes past the host. */
function showWindow() {
  const seen = { left: 0, top: 0, width: 800, height: 600, windowState: 'normal' };
  const tab: Tab = Object.assign(Object.create(Tab.prototype), {
    session: { send: async () => ({}) },
    setBounds: async (bounds: object) => Object.assign(seen, bounds),
    readBounds: async () => ({ ...seen }),
  });
  const window = new BrowserWindow();
  window.appear(tab);
  return { window, seen };
}

test.each([
  ['the user maximises it there', false, true],
  ['the host wants it small by then', true, false],
])(
  'a window comes back from the taskbar filling the screen: %s',
  async (_, wentMaximized, stays) => {
    const { window, seen } = showWindow();
    if (wentMaximized) window.maximize();
    await window.inPlace();
    window.hide();
    window.unmaximize();
    await window.inPlace();
    expect(seen.windowState).toBe('minimized');
    seen.windowState = 'maximized';
    await window.look(true);
    await window.inPlace();
    expect([window.isMaximized(), seen.windowState]).toEqual([
      stays,
      stays ? 'maximized' : 'normal',
    ]);
    window.destroy();
  },
);

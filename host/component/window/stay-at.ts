import type { WebContents } from 'electron';
import { isAddressOf } from '../bridge/trust';
import { isWebAddress } from '../util/address';

/**
 * Keeps a window of ours at its own page, which users trust with their password: one click in a frame
 * that the page holds, or a file dropped on it, would else put somebody else's in its place.
 */
export function stayAt(
  home: string,
  page: WebContents,
  onLeave: (address: string) => void = () => {},
): void {
  const isWeb = isWebAddress(home);
  const isHome = (address: string) =>
    isWeb ? address.split(/[?#]/, 1)[0] === home : isAddressOf(address, home);
  page.on('will-navigate', (event, address) => {
    if (isHome(address)) return;
    event.preventDefault();
    onLeave(address);
  });
  let wasThere = false;
  page.on('did-navigate', (_event, address) => {
    if (isHome(address)) wasThere = true;
    // An empty page can replace ours without `will-navigate`. Before our page has loaded, it is
    // only the window's first page.
    else if (wasThere) (isWeb ? page.loadURL(home) : page.loadFile(home)).catch(() => undefined);
  });
}

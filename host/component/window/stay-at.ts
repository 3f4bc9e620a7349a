import type { WebContents } from 'electron';
import { isAddressOf } from '../bridge/trust';

/**
 * Keeps a window of ours at its own page, which users trust with their password: one click in a frame
 * that the page holds, or a file dropped on it, would else put somebody else's in its place.
 */
export function stayAt(
  file: string,
  page: WebContents,
  onLeave: (address: string) => void = () => {},
): void {
  page.on('will-navigate', (event, address) => {
    if (isAddressOf(address, file)) return;
    event.preventDefault();
    onLeave(address);
  });
  let wasThere = false;
  page.on('did-navigate', (_event, address) => {
    if (isAddressOf(address, file)) wasThere = true;
    // An empty page comes without a question. A new window begins with one.
    else if (wasThere) page.loadFile(file).catch(() => undefined);
  });
}

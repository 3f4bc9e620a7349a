import { fill } from '../../../words/fill';
import { words } from '../../language';
import type { MainLogic } from '../../main-logic';
import type { Page } from '../../types';
import { isOurAddress } from '../bridge/trust';
import { isWebAddress } from '../util/address';
import { showDialog } from '../util/show-dialog';

/** Some pages try again and again. A user who refreshes or reopens his app puts it into a new frame. */
const QUIET_MS = 60_000;

/**
 * An app that wants no frame around it asks for the whole window, and stays empty without it. Its user may have it in a
 * window of its own.
 */
export function offerWindow(main: MainLogic, page: Page): void {
  const offered = new Set<number>();
  page.on('will-frame-navigate', async ({ isMainFrame, initiator }) => {
    const address = initiator?.url ?? '';
    if (!isMainFrame || !isWebAddress(address) || !isOurAddress(main, address)) return;
    const frame = initiator?.frameTreeNodeId ?? 0;
    if (offered.has(frame)) return;
    offered.add(frame);
    setTimeout(() => offered.delete(frame), QUIET_MS);
    const { openAlone, wantsNoFrame } = words().host.dialog;
    const message = fill(wantsNoFrame, [new URL(address).host]);
    const answer = await showDialog({ message, buttons: [openAlone, words().button.no] });
    if (answer === openAlone) main.bridge.openBrowserWindow({ url: address });
  });
}

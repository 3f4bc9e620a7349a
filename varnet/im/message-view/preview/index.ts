import zxFuns from '../../../shared/host/zx-funs';
import { bus } from '../../../shared/page';
import { type Display, PicPreviewBase } from './controller';
import { hostWindow } from './host-window';
import { inPageViewer } from './viewer';

declare global {
  /** The page's one viewer, shared by all modules. */
  var __zxPicPreviewBase: PicPreviewBase | undefined;
}

function create(): PicPreviewBase {
  const turn = (direction: 'up' | 'down') => void preview.turn(direction);
  const display: Display = zxFuns.isDesktop
    ? hostWindow(turn)
    : inPageViewer(turn, () => preview.close());
  const preview = new PicPreviewBase(display);
  bus()?.on('pellinWebSocketRebirth', preview.renew);
  return preview;
}

globalThis.__zxPicPreviewBase ??= create();

/** Shows a picture large, and lets the user page to others of its conversation. */
export const { open } = globalThis.__zxPicPreviewBase;

import zxFuns from '../../../shared/host/zx-funs';
import { bus } from '../../../shared/page';
import { type Display, PicPreviewBase } from './controller';
import { hostWindow } from './host-window';
import { inPageViewer } from './viewer';

declare global {
  /** The page has one, whichever module came first. */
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

/** Shows a picture large, and the others of its conversation beside it. */
export const { open } = globalThis.__zxPicPreviewBase;

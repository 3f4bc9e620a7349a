import type { DesktopFuns } from '../globals';
import zxFuns from '../shared/host/zx-funs';

/** Runs only inside the desktop client. */
export function inDesktop<Answer>(ask: (host: DesktopFuns) => Answer): Answer | undefined {
  return zxFuns.isDesktop ? ask(zxFuns as DesktopFuns) : undefined;
}

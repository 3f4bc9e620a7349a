import type { ZxFuns } from '../globals';
import zxFuns from '../shared/zx-funs';

/** Runs only inside the desktop client. */
export function inDesktop<Answer>(ask: (host: ZxFuns) => Answer): Answer | undefined {
  return zxFuns.isDesktop ? ask(zxFuns) : undefined;
}

import type { ZxFuns } from '../globals';

/** The desktop functions; outside the desktop client their requests answer nothing of use. */
export const desktop = (): ZxFuns | undefined => window._zx_funs;

/** Runs only inside the desktop client. */
export function inDesktop<Answer>(ask: (host: ZxFuns) => Answer): Answer | undefined {
  const host = desktop();
  return host?.isDesktop ? ask(host) : undefined;
}

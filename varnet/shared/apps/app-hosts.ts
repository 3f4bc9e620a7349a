import zxFuns from '../host/zx-funs';
import { preprocessUrl } from '../shared-utils';
import { text } from '../values/read';
import { webHost } from '../values/web-host';

/** The host that has an app's pages, by its address in the organisation's list; empty where it has none. */
export const hostOfApp = (home: unknown): string => webHost(preprocessUrl(text(home) ?? ''));

/** Lets the desktop client know where the organisation's apps are: there they may use camera and the like. */
export function tellAppHosts(homes: readonly unknown[]): void {
  const hosts = new Set(homes.map(hostOfApp).filter(Boolean));
  if (zxFuns.isDesktop && hosts.size > 0) void zxFuns.addAppHosts([...hosts]);
}

import type { Listener } from '../link';

/** How a web app's page speaks with the page that holds its view. */
export interface HolderLink {
  post(...values: unknown[]): void;
  listen(listener: Listener): void;
}

/** All that a web app's page gets of the host. */
export function install(link: HolderLink): void {
  const callbacks = new Set<Listener>();
  link.listen((...values) => {
    for (const cbk of callbacks) cbk(...values);
  });
  window.postPellinZxSdkMsgToHost = (...values) => link.post(...values);
  window.onPellinZxMsgEvt = (cbk) => callbacks.add(cbk);
  window.offPellinZxMsgEvt = (cbk) => callbacks.delete(cbk);
}

import type { Link } from './link';

/** Makes the names on which answers come back; the time keeps them apart across reloads. */
export function replyNames(prefix: string): () => string {
  let counter = 0;
  return () => {
    counter += 1;
    return `${prefix}${counter}_${Date.now()}`;
  };
}

export type Send = (type: string, data?: unknown) => Promise<unknown>;

export function makeSend(link: Link, nextName: () => string): Send {
  return (type, data) => link.ask({ type, data, callbackId: nextName() });
}

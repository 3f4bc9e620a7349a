/**
 * Keeps the functions that end running uploads, by message and by index, in one registry on the
 * global object. Handlers remove themselves when run, and a message without handlers loses its
 * entry.
 */
type Abort = () => void;

declare global {
  /** The uploads that run, by message and by place in it. */
  var _reqAbortHandlers: Record<string, Record<number, Abort>> | undefined;
}

globalThis._reqAbortHandlers ??= {};
const handlers = globalThis._reqAbortHandlers;

export default handlers;

export function delAbortHandler(msgId: string, index?: number): void {
  const known = handlers[msgId];
  if (known && index !== undefined) delete known[index];
  if (index === undefined || Object.keys(known ?? {}).length === 0) delete handlers[msgId];
}

export function addAbortHandler(msgId: string, index: number, abort?: Abort): void {
  const handler = (): void => {
    // Removed before the abort runs, so the registry no longer offers it by then.
    delAbortHandler(msgId, index);
    abort?.();
  };
  handlers[msgId] = { ...handlers[msgId], [index]: handler };
}

export function getAbortHandlers(msgId: string, index?: number): Abort[] {
  const known = handlers[msgId] ?? {};
  // A new array, so handlers can delete themselves while runAbortHandlers goes through it.
  if (index === undefined) return Object.values(known);
  const handler = known[index];
  return handler ? [handler] : [];
}

/** Ends the uploads of a message, or one of them. */
export function runAbortHandlers(msgId: string, index?: number): void {
  for (const abort of getAbortHandlers(msgId, index)) abort();
}

/** Patterns can be written that take for ever. */
const PATIENCE_MS = 500;

const MATCHER =
  'onmessage = ({ data: [pattern, value] }) => postMessage(RegExp(pattern).test(value))';

/**
 * Whether the value holds what the pattern asks for; nothing when nobody can tell. Patterns come from the
 * authors of cards, so they run beside the page, which doesn't wait for them.
 */
export function matches(pattern: string, value: string): Promise<boolean | undefined> {
  const address = URL.createObjectURL(new Blob([MATCHER], { type: 'text/javascript' }));
  const worker = new Worker(address);
  return new Promise<boolean | undefined>((resolve) => {
    worker.onmessage = ({ data }) => resolve(data === true);
    worker.onerror = () => resolve(undefined);
    setTimeout(resolve, PATIENCE_MS, undefined);
    worker.postMessage([pattern, value]);
  }).finally(() => {
    worker.terminate();
    URL.revokeObjectURL(address);
  });
}

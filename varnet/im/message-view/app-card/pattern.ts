/** Some patterns would run for ever. */
const PATIENCE_MS = 500;

const MATCHER =
  'onmessage = ({ data: [pattern, value] }) => postMessage(RegExp(pattern).test(value))';

/**
 * Whether the value matches the pattern; undefined if that can't be found out. Patterns come from
 * the authors of cards, so they run in a worker that can be stopped.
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

/** A page that is busy for so long still draws every frame. */
const SLICE_MS = 8;

/** So many entries the page doesn't notice, unless they are large. */
export const FEW = 200;

/** Lets the page draw, and hear what its user does. */
const pause = () => new Promise((resolve) => setTimeout(resolve));

/**
 * Works on each entry of a list. A long one takes its time, and leaves some to the page: news that comes
 * meanwhile is newer than the list.
 */
export async function mapInSlices<Entry, Result>(
  list: readonly Entry[],
  work: (entry: Entry) => Result,
): Promise<Result[]> {
  const results: Result[] = [];
  // Whoever has many entries may have kept the page waiting already.
  let end = list.length > FEW ? 0 : performance.now() + SLICE_MS;
  for (const entry of list) {
    if (performance.now() >= end) {
      await pause();
      end = performance.now() + SLICE_MS;
    }
    results.push(work(entry));
  }
  return results;
}

/** If the page is busy for no longer than this, it still draws every frame. */
const SLICE_MS = 8;

/** Up to this many entries, unless they are large, the page needs no pause. */
export const FEW = 200;

/** Lets the page draw, and hear what its user does. */
const pause = () => new Promise((resolve) => setTimeout(resolve));

/**
 * Works on each entry of a list. With a long list, it pauses so that the page can draw and handle
 * events. News that comes in a pause is newer than the list.
 */
export async function mapInSlices<Entry, Result>(
  list: readonly Entry[],
  work: (entry: Entry) => Result,
): Promise<Result[]> {
  const results: Result[] = [];
  // A long list may already have kept the page busy before it came here, so it begins with a pause.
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

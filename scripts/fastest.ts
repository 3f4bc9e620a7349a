/**
 * Milliseconds of the fastest of a few runs, since other programs can only make one slower. Stops at the
 * first that took less than `enough`.
 */
export function fastest(run: () => void, runs = 5, enough = 0): number {
  let best = Number.POSITIVE_INFINITY;
  for (let index = 0; index < runs && best >= enough; index += 1) {
    const start = performance.now();
    run();
    best = Math.min(best, performance.now() - start);
  }
  return best;
}

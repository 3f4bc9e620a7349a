/** Milliseconds of the fastest of a few runs: other programs can only make one slower. */
export function fastest(run: () => void, runs = 5): number {
  let best = Number.POSITIVE_INFINITY;
  for (let index = 0; index < runs; index += 1) {
    const start = performance.now();
    run();
    best = Math.min(best, performance.now() - start);
  }
  return best;
}

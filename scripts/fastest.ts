import { cpuUsage } from 'node:process';

/** Milliseconds that this program has worked; other programs on the machine don't count. */
function worked(): number {
  const { user, system } = cpuUsage();
  return (user + system) / 1000;
}

/** Milliseconds of work of the fastest of a few runs. Stops at the first that took less than `enough`. */
export function fastest(run: () => void, runs = 5, enough = 0): number {
  let best = Number.POSITIVE_INFINITY;
  for (let index = 0; index < runs && best >= enough; index += 1) {
    const start = worked();
    run();
    best = Math.min(best, worked() - start);
  }
  return best;
}

/** Milliseconds of work. Anything under 50 is quick enough to look no further; a busy machine slows down most runs. */
export const timeOf = (run: () => void): number => fastest(run, 200, 50);

/** The same for work on 100,000 letters made of `piece`. */
export const timeOfLong = (run: (text: string) => void, piece: string): number =>
  timeOf(() => run(piece.repeat(100_000 / piece.length) + performance.now()));

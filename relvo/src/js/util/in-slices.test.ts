/*
 * Checks that the sliced work keeps its order, lets timers run in between, and rejects with the
 * error of the work.
 */
import { expect, it } from 'vitest';
import { mapInSlices } from './in-slices';

/**
 * Blocks the thread, so timers get a turn only when the mapper itself pauses.
 */
const busyFor = (ms: number) => {
  const end = performance.now() + ms;
  while (performance.now() < end);
};

// 20 entries are few, but at 5 ms each they outlast a slice and must pause, too.
it.each([
  [300, 0.2],
  [20, 5],
])(
  'lets others work while it works on %i entries of %f ms, and keeps the order',
  async (length, ms) => {
    const list = Array.from({ length }, (_, at) => at);
    let turns = 0;
    const others = setInterval(() => {
      turns += 1;
    });
    const doubled = await mapInSlices(list, (entry) => {
      busyFor(ms);
      return entry * 2;
    });
    clearInterval(others);
    expect(doubled).toEqual(list.map((entry) => entry * 2));
    expect(turns).toBeGreaterThan(2);
  },
);

it('fails with what the work fails with', async () => {
  const fail = (entry: number) => {
    if (entry === 250) throw new Error('no. 250');
  };
  const list = Array.from({ length: 300 }, (_, at) => at);
  await expect(mapInSlices(list, fail)).rejects.toThrow('no. 250');
});

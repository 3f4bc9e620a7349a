import { expect, it } from 'vitest';
import { mapInSlices } from './in-slices';

const busyFor = (ms: number) => {
  const end = performance.now() + ms;
  while (performance.now() < end);
};

it('lets others work while it works on a long list, and keeps the order', async () => {
  const list = Array.from({ length: 300 }, (_, at) => at);
  let turns = 0;
  const others = setInterval(() => {
    turns += 1;
  });
  const doubled = await mapInSlices(list, (entry) => {
    busyFor(0.2);
    return entry * 2;
  });
  clearInterval(others);
  expect(doubled).toEqual(list.map((entry) => entry * 2));
  expect(turns).toBeGreaterThan(2);
});

it('fails with what the work fails with', async () => {
  const fail = (entry: number) => {
    if (entry === 250) throw new Error('no. 250');
  };
  const list = Array.from({ length: 300 }, (_, at) => at);
  await expect(mapInSlices(list, fail)).rejects.toThrow('no. 250');
});

import { perWorld } from './per-user';
import type { World } from './world';

/** Parts of the world that nobody needs before their account logs in: account or phone -> what makes them. */
const waiting = perWorld(() => new Map<string, () => void>());

export function makeOnDemand(world: World, names: string[], make: () => void): void {
  const once = () => {
    for (const name of names) waiting(world).delete(name);
    make();
  };
  for (const name of names) waiting(world).set(name, once);
}

/** The accounts whose part of the world hasn't been made yet. */
export const asleep = (world: World): string[] => [...waiting(world).keys()];

export const awaken = (world: World, name: string) => waiting(world).get(name)?.();

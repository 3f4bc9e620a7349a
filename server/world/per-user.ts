import type { World } from './world';

/**
 * Something that a domain keeps. It is declared beside the handlers that use it and lives as long as
 * the world.
 */
export function perWorld<Value>(make: () => Value) {
  const values = new WeakMap<World, { value: Value }>();
  return (world: World): Value => {
    const kept = values.get(world) ?? { value: make() };
    values.set(world, kept);
    return kept.value;
  };
}

type Values = Map<string, unknown>;

const kept = new Map<string, (world: World) => Values>();

/** The same for each user. What has a name outlives the server, and so has to be plain data. */
export function perUser<Value>(make: (uid: string) => Value, name?: string) {
  const valuesOf = perWorld(() => new Map<string, Value>());
  if (name) kept.set(name, valuesOf);
  return (world: World, uid: string): Value => {
    const values = valuesOf(world);
    const value = values.get(uid) ?? make(uid);
    values.set(uid, value);
    return value;
  };
}

/** By name, then by user. */
export const keptValues = (world: World): Map<string, Values> =>
  new Map([...kept].map(([name, valuesOf]) => [name, valuesOf(world)]));

export function restoreValues(world: World, saved: Map<string, Values>): void {
  for (const [name, values] of saved) {
    const known = kept.get(name)?.(world);
    for (const [uid, value] of values) known?.set(uid, value);
  }
}

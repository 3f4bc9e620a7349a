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

/** The same for each user. */
export function perUser<Value>(make: (uid: string) => Value) {
  const valuesOf = perWorld(() => new Map<string, Value>());
  return (world: World, uid: string): Value => {
    const values = valuesOf(world);
    const value = values.get(uid) ?? make(uid);
    values.set(uid, value);
    return value;
  };
}

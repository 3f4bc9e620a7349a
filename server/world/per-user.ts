import type { World } from './world';

/**
 * Something that a domain keeps for each user. It is declared beside the handlers that use it and
 * lives as long as the world.
 */
export function perUser<Value>(make: (uid: string, world: World) => Value) {
  const worlds = new WeakMap<World, Map<string, Value>>();
  return (world: World, uid: string): Value => {
    const values = worlds.get(world) ?? new Map<string, Value>();
    worlds.set(world, values);
    const value = values.get(uid) ?? make(uid, world);
    values.set(uid, value);
    return value;
  };
}

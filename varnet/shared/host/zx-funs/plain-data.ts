import { isObservable } from 'mobx';

function isPlainObject(value: object): boolean {
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

/**
 * What of an argument can go to the host: observable wrappers, class instances and functions can't.
 * What lies inside a plain record goes as it is.
 */
export function plainData(value: unknown): unknown {
  if (typeof value === 'function') return undefined;
  if (typeof value !== 'object' || value === null) return value;
  if (isObservable(value)) return undefined;
  if (isPlainObject(value)) return value;
  if (Array.isArray(value)) return [...value];
  const isBoxed = value instanceof String || value instanceof Number || value instanceof Boolean;
  return isBoxed ? value.valueOf() : undefined;
}

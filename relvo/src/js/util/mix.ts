type Kind<T extends object = object> = new (...args: never[]) => T;

type Mixed<Kinds extends Kind[]> = Kinds extends [Kind<infer First>, ...infer Rest extends Kind[]]
  ? First & Mixed<Rest>
  : unknown;

/**
 * Unites several kinds of record into one: it has the fields of them all, computed ones still
 * computed, and the operations too. Of the same name, the last wins.
 */
export function mix<Kinds extends Kind[]>(
  ...kinds: Kinds
): new (
  ...args: ConstructorParameters<Kinds[0]>
) => Mixed<Kinds> {
  class Mix {
    constructor(...args: never[]) {
      for (const Part of kinds) {
        Object.defineProperties(this, Object.getOwnPropertyDescriptors(new Part(...args)));
      }
    }
  }
  for (const Part of kinds) copyOperations(Part.prototype, Mix.prototype);
  // The members are put together at run time, where the compiler can't follow.
  return Mix as never;
}

function copyOperations(from: object | null, to: object): void {
  if (from === null || from === Object.prototype) return;
  copyOperations(Object.getPrototypeOf(from), to);
  const { constructor: _, ...operations } = Object.getOwnPropertyDescriptors(from);
  Object.defineProperties(to, operations);
}

/** Marks a computed field as one of the record's listed fields, so that it is sent and written. */
export function onEnumerable<This extends object, Value>(
  get: (this: This) => Value,
  context: ClassGetterDecoratorContext<This, Value>,
): void {
  context.addInitializer(function () {
    Object.defineProperty(this, context.name, { get, enumerable: true, configurable: true });
  });
}

const { stackTraceLimit } = Error;

/**
 * React makes some errors at its start only to know them again later, and lodash fails there on purpose. With a
 * debugger attached, as in every browser test, the engine would read each library a second time for their stacks.
 */
Reflect.deleteProperty(Error, 'stackTraceLimit');

export function restoreStacks(): void {
  Error.stackTraceLimit = stackTraceLimit;
}

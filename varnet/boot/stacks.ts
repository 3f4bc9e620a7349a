const { stackTraceLimit } = Error;

/**
 * React makes some errors at its start only to know them again later, and lodash fails there on purpose. To a page that
 * the desktop layer talks to, the engine tells each error with its stack, and reads the whole library again for it.
 */
Reflect.deleteProperty(Error, 'stackTraceLimit');

export function restoreStacks(): void {
  Error.stackTraceLimit = stackTraceLimit;
}

import { isNativeError } from 'node:util/types';

// Each test file runs in a context with its own `Error`, of which Node's errors are no instances.
const isInstance = Function.prototype[Symbol.hasInstance];
Object.defineProperty(Error, Symbol.hasInstance, {
  value(this: unknown, value: unknown): boolean {
    return isInstance.call(this, value) || (this === Error && isNativeError(value));
  },
});

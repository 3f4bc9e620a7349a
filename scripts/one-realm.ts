import { isNativeError } from 'node:util/types';

// Test files run in contexts of their own, and Node's errors come from outside of them.
const isInstance = Function.prototype[Symbol.hasInstance];
Object.defineProperty(Error, Symbol.hasInstance, {
  value(this: unknown, value: unknown): boolean {
    return isInstance.call(this, value) || (this === Error && isNativeError(value));
  },
});

import { randomBytes } from 'node:crypto';

/** Names a request, or a temporary file: 32 characters of 0 to 9 and A to F. */
export const makeTxid = (): string => randomBytes(16).toString('hex').toUpperCase();

import type { Rec } from '../types';

/** An object with named fields: neither a list, nor a file, nor nothing. */
export const isRecord = (value: unknown): value is Rec =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Blob);

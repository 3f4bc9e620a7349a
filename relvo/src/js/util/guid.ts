import { v4 } from 'uuid';

/** A new request id. */
export const guid = (): string => v4().replaceAll('-', '').toUpperCase();

import { v4 } from 'uuid';

/** 32 upper-case hexadecimal digits, new at every call. */
export const getUuid = (): string => v4().replaceAll('-', '').toUpperCase();

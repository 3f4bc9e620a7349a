/** Server ids are decimal numbers of 64 bits, too long for a number. They grow with time. */
export const isLater = (id = '0', other = '0'): boolean => BigInt(id || 0) > BigInt(other || 0);

export const latest = (id = '0', other = '0'): string => (isLater(other, id) ? other : id);

export const before = (id: string): string => String(BigInt(id) - 1n);

/** Ids below 1 stand for entries that are no conversation, and for none. */
export const isRealId = (id: unknown): id is string => /^[1-9]\d*$/.test(String(id));

import type { Fields } from './fields';

/** Field names of a kind of record, each with its bit. */
export type Bits = Record<string, bigint>;

/** The fields that a mask asks for, each as an entry of its own. */
export function items(bits: Bits, mask: string, record: Fields): Fields[] {
  const wanted = /^\d+$/.test(mask) ? BigInt(mask) : 0n;
  return Object.entries(bits)
    .filter(([field, bit]) => (wanted & bit) !== 0n && record[field] !== undefined)
    .map(([field, bit]) => ({ mask: String(bit), mask_value: { value_64: record[field] } }));
}

/** Consecutive bits for names in order, from a first bit on. */
export function bits(names: string[], first = 0n): Bits {
  return Object.fromEntries(names.map((name, at) => [name, 1n << (first + BigInt(at))]));
}

/** A text or a number as text. What people write may hold anything else, which even refuses to become a text. */
export const plainText = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

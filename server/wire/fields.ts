import { Refusal } from './answer';

/** A record of the wire: nothing is known of its fields until one of these readers has looked. */
export type Fields = Record<string, unknown>;

export function isFields(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Requests carry texts only; a number is let in because people type requests by hand. */
export function text(value: unknown): string {
  return typeof value === 'string' ? value : typeof value === 'number' ? String(value) : '';
}

export function number(value: unknown, otherwise = 0): number {
  const read = Number(text(value) || Number.NaN);
  return Number.isFinite(read) ? read : otherwise;
}

/** A list of texts. A text in its place is refused: other servers take lists only, and clients must not get used to more. */
export function texts(value: unknown): string[] {
  if (Array.isArray(value)) return value.map(text).filter(Boolean);
  if (text(value)) throw new Refusal('10000001', '参数格式错误');
  return [];
}

export function records(value: unknown): Fields[] {
  return Array.isArray(value) ? value.filter(isFields) : [];
}

/** A record that travels as JSON text inside another one. */
export function nested(value: unknown): Fields {
  if (isFields(value)) return value;
  try {
    const read: unknown = JSON.parse(text(value) || '{}');
    return isFields(read) ? read : {};
  } catch {
    return {};
  }
}

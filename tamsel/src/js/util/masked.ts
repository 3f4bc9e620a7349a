import { isPlainObject } from 'lodash-es';
import { decode } from './query';

const SECRET = /pass|pwd|token|secret|authorization/i;
const HIDDEN = '***';

/** `name=value` in an address or a form. A picture as text is one word, which is looked through once. */
const PAIR = /(?<![^\s?&#="'])([^\s?&#="']+)=([^\s&#"']*)/g;

const isRecords = (text: string): boolean => /^\s*[[{]/.test(text);

function maskedPair(pair: string, name: string, value: string): string {
  if (SECRET.test(name)) return `${name}=${HIDDEN}`;
  const text = decode(value);
  return isRecords(text) ? `${name}=${encodeURIComponent(maskedText(text))}` : pair;
}

function maskedText(text: string): string {
  // Some fields hold records as JSON text.
  if (isRecords(text)) {
    try {
      return JSON.stringify(masked(JSON.parse(text)));
    } catch {}
  }
  return text.replace(PAIR, maskedPair);
}

/** A copy for the log: passwords, tokens and other secrets are hidden wherever they stand. */
export function masked(value: unknown): unknown {
  if (typeof value === 'string') return maskedText(value);
  if (value instanceof Error) return maskedText(value.stack ?? value.message);
  if (value instanceof Headers) return masked(Object.fromEntries(value));
  if (Array.isArray(value)) return value.map(masked);
  if (!isPlainObject(value)) return value;
  return Object.fromEntries(
    Object.entries(Object(value)).map(([name, field]) => [
      name,
      SECRET.test(name) ? HIDDEN : masked(field),
    ]),
  );
}

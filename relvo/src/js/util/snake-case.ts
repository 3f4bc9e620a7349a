import { snakeCase as snakeCaseText } from 'lodash-es';
import type { Rec } from '../types';
import { mapInSlices } from './in-slices';

// Answers use the same few hundred names over and over, but some have ids for keys.
const MAX_NAMES = 5000;
const names = new Map<string, string>();

function snakeName(key: string): string {
  const known = names.get(key);
  if (known !== undefined) return known;
  if (names.size >= MAX_NAMES) names.clear();
  const name = snakeCaseText(key);
  names.set(key, name);
  return name;
}

const convert = (value: unknown): unknown =>
  typeof value === 'object' && value !== null ? snakeCase(value) : value;

/** Copies an answer with every key, at every depth, in snake case. Values never change. */
export function snakeCase(value: string): string;
export function snakeCase(value: readonly unknown[]): unknown[];
export function snakeCase(value: object): Rec;
export function snakeCase(value: unknown): unknown {
  if (typeof value === 'string') return value;
  if (Array.isArray(value)) return value.map(convert);
  const record: Rec = {};
  for (const [key, field] of Object.entries(value ?? {})) record[snakeName(key)] = convert(field);
  return record;
}

/** The same for a record whose lists have thousands of entries. */
export async function snakeCaseInSlices(value: object): Promise<Rec> {
  const record: Rec = {};
  for (const [key, field] of Object.entries(value)) {
    record[snakeName(key)] = Array.isArray(field)
      ? await mapInSlices(field, convert)
      : convert(field);
  }
  return record;
}

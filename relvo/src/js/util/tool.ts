import type { Rec } from '../types';
import { client } from './client';
import { log } from './log';

const copy = <T>(value: T): T => JSON.parse(JSON.stringify(value));

const parse = (value: unknown): unknown => (typeof value === 'string' ? JSON.parse(value) : value);

/** Puts copies of the further records' fields onto the first record. */
const assign = (first: Rec, ...more: Rec[]): Rec => Object.assign(first, ...more.map(copy));

/** A copy of the first record, with what the further records have for its own fields. */
function getData(first: Rec = {}, ...more: Rec[]): Rec {
  const given = assign({}, ...more);
  const own = Object.entries(copy(first));
  return Object.fromEntries(own.map(([key, value]) => [key, given[key] || value]));
}

/** Small helpers for other code of the page and for the console. */
export const tool = { log, client, parse, assign, getData };

Object.assign(globalThis, { tool });

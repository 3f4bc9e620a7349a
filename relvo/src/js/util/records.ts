import type { Rec } from '../types';
import { isRecord } from './is-record';

/** The records of a list from outside; none when it is no list. */
export const records = (value: unknown): Rec[] =>
  Array.isArray(value) ? value.filter(isRecord) : [];

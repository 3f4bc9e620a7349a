import { isRecord } from 'relvo/is-record';

/** A record from outside. */
export type Rec = Record<string, unknown>;

export const record = (value: unknown): Rec => (isRecord(value) ? { ...value } : {});

export const records = (value: unknown): Rec[] =>
  Array.isArray(value) ? value.filter(isRecord) : [];

export const text = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

/** Flags come as texts, as numbers and as what they are. */
export const flag = (value: unknown): boolean => ['1', 'true'].includes(String(value));

export const isDone = (answer: Rec): boolean => record(answer.res).err_code === '0';

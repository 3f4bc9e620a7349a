import type { Page } from '../../types';

declare const sent: unique symbol;

interface Unread<Data> {
  toString(): string;
  readonly [sent]?: Data;
}

/** What is to be sent with a request. Pages can send anything, so it has to be read all the same. */
export type Sent<Data> = Unread<Data> | null | undefined;

/**
 * An operation of `Bridge`. Pages run it by name; the host itself calls it without a page. The types
 * of `data` and of the answer hold for both.
 */
type Operation<Result = unknown, Data = unknown> = (data?: Data, page?: Page) => Result;

// The type of a method, not of a function: only methods may narrow the type of `data`.
type Written = { run(data?: unknown, page?: Page): unknown }['run'];

type DataOf<Run extends Written> = Parameters<Run>[0] extends Sent<infer Data> ? Data : unknown;

type Operations<Table extends Record<string, Written>> = {
  [Name in keyof Table]: Operation<ReturnType<Table[Name]>, DataOf<Table[Name]>>;
};

/** Types a table of operations. Results need an annotation each: the tables call one another. */
export function operations<Table extends Record<string, Written>>(table: Table): Operations<Table> {
  // Callers see the plain type of `data`. `Sent` is only for the operations, which must not trust
  // what pages send.
  return table as Operations<Table>;
}

import type { Page } from '../../types';

/**
 * An operation of `Bridge`. Pages run it by name, so `data` is whatever they sent; the host itself
 * calls it without a page.
 */
export type Operation<Result = unknown> = (data?: unknown, page?: Page) => Result;

/** Types a table of operations. Results need an annotation each: the tables call one another. */
export function operations<Results extends Record<string, unknown>>(
  table: {
    [Name in keyof Results]: Operation<Results[Name]>;
  },
): { [Name in keyof Results]: Operation<Results[Name]> } {
  return table;
}

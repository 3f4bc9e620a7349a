import type { HitGroup, PickerItem } from 'component-kit';
import Tamsel, { type ApiKey, type Fields } from 'tamsel';
import { type Rec, record, text } from '../varnet/read';

export type { Rec } from '../varnet/read';

/** Operations answer their result, and hand it to a callback where there is one. */
export type Show<Value> = (value: Value) => void;

/** The answer of an administration endpoint. */
export const ask = async (key: ApiKey, data: Fields): Promise<Rec> =>
  record(await Tamsel.fetch(key, data));

export const isDone = ({ err_code }: Rec): boolean => err_code === '0';

/** What is searched for: a text, or a record with the text as its `key` and more for the server. */
export type Query = string | Rec | undefined;

/** The fields of a search; nothing without a text to search for. */
export function searchFields(query: Query): (Rec & { keyword: string }) | undefined {
  const isText = typeof query === 'string';
  const keyword = isText ? query : text(query?.key);
  return keyword ? { ...(!isText && query), keyword } : undefined;
}

/** Somebody who was found, with the organisation that he is listed under. */
type Hit = PickerItem & { title: string };

/** The organisations in the order of their first hit. */
export function byTitle(hits: readonly Hit[]): HitGroup[] {
  const groups = new Map<string, Hit[]>();
  for (const hit of hits) {
    const group = groups.get(hit.title);
    if (group) group.push(hit);
    else groups.set(hit.title, [hit]);
  }
  return [...groups].map(([title, children]) => ({ title, children }));
}

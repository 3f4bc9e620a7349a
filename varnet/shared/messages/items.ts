import { compact, invert, mapKeys, mapValues, omit } from 'lodash-es';
import type { ClientItem, ItemFields, MessageBody, WireItem } from '../types';
import { list, type Rec, record, table } from '../values/read';

/** Short names of item fields on the wire. Other names are the same on both sides. */
export const shortKeyMap = table({
  n: 'name',
  s: 'size',
  w: 'width',
  h: 'height',
  c: 'color',
  dnl: 'data_no_landing',
  oe: 'online_edit',
  d: 'duration',
  fmt: 'format',
  v: 'val',
  wm: 'water_mark',
  cName: 'company_name',
  a: 'avatar',
  g: 'guid',
});
const longKeyMap = table(invert(shortKeyMap));

const withLongNames = (fields: unknown): Rec =>
  mapKeys(record(fields), (_, name) => shortKeyMap[name] ?? name);

const LOCAL_FIELDS = ['key', 'dynamic', 'ft', 'hd', 'tip'];
/** Their address belongs to this client: the others get the file by its id. */
const WITHOUT_URL = new Set(['audio', 'video', 'file', 'img']);

/** Whoever writes messages may put anything in the place of their items. */
const itemsOf = (items: unknown): Rec[] => list(items).map(record);

export function dt2cliendDt(items?: WireItem[]): ClientItem[] {
  return itemsOf(items).map((item) => {
    // Items in a merged record are written by other clients, and may be empty.
    const [key = '', fields] = Object.entries(item)[0] ?? [];
    return { ...withLongNames(fields), key };
  });
}

function toWire(item: ClientItem): WireItem {
  const local = WITHOUT_URL.has(item.key) ? [...LOCAL_FIELDS, 'url'] : LOCAL_FIELDS;
  const fields: ItemFields = omit(item, local);
  return { [item.key]: mapKeys(fields, (_, name) => longKeyMap[name] ?? name) };
}

export const cliendDt2dt = (items: (ClientItem | undefined)[] = []): WireItem[] =>
  compact(items).map(toWire);

/** Copies of the items without what has no meaning inside another message. */
export function filterDtInvalidField(items?: WireItem[]): WireItem[] {
  return itemsOf(items).map((item) =>
    mapValues(item, (fields) => omit(record(fields), ['ft', 'tip', 'dynamic', 'originJson'])),
  );
}

/**
 * The first item's fields under their long names. A stored message has only wire items, one that is
 * being sent only client items.
 */
export function firstItem({ dt, client_dt }: MessageBody, key: string): Rec {
  return { ...withLongNames(client_dt?.[0]), ...withLongNames(record(dt?.[0])[key]) };
}

/** All items under their long names, for messages that are made of several. */
export function allItems({ dt, client_dt }: MessageBody): ClientItem[] {
  if (Array.isArray(dt) && dt.length) return dt2cliendDt(dt);
  return Array.isArray(client_dt) ? compact(client_dt) : [];
}

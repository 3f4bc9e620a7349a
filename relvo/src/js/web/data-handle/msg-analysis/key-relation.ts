import type { Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';

type Pair = readonly [long: string, short?: string];

/** Pairs of a long and a short name. Each leads to the other, so one relation serves both ways. */
export class KeyRelation {
  readonly #partners = new Map<string, string>();

  constructor(pairs: readonly Pair[]) {
    for (const [long, short = long] of pairs) {
      this.#partners.set(long, short);
      this.#partners.set(short, long);
    }
  }

  partner(name: string): string {
    return this.#partners.get(name) ?? name;
  }

  /** A copy with each known name replaced by its partner. */
  change(record: unknown): Rec {
    const changed: Rec = {};
    if (!isRecord(record)) return changed;
    for (const name of Object.keys(record)) {
      if (name !== '__proto__') changed[this.partner(name)] = record[name];
    }
    return changed;
  }
}

export const dtKeyRelation = new KeyRelation([
  ['fid'],
  ['name', 'n'],
  ['md5'],
  ['size', 's'],
  ['width', 'w'],
  ['height', 'h'],
  ['hd'],
  ['ext'],
  ['dynamic'],
  ['color', 'c'],
  ['data_no_landing', 'dnl'],
  ['online_edit', 'oe'],
  ['duration', 'd'],
  ['format', 'fmt'],
  ['val', 'v'],
  ['water_mark', 'wm'],
  ['company_name', 'cName'],
  ['sticker'],
  ['tag'],
]);

export const atKeyRelation = new KeyRelation([['uid'], ['name', 'n']]);

export const uKeyRelation = new KeyRelation([
  ['device', 'd'],
  ['uid'],
  ['cid'],
  ['ouid'],
  ['name', 'n'],
  ['avatar', 'a'],
]);

export const rKeyRelation = new KeyRelation([['guid', 'g'], ['type'], ['ts']]);

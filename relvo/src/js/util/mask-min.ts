import type { Rec } from '../types';
import { isRecord } from './is-record';

/** A set of flags: each field of the object is a flag, in upper case, with its bit. */
export class MaskMin {
  // Every message asks for its flags.
  #bits?: ReadonlyMap<string, number>;
  // By bit, as answers write it. Answers for many users ask for it again and again.
  #names?: ReadonlyMap<string, string>;

  /** The sum of the named flags, in any case. Names that are no flags count nothing. */
  Get(names: readonly string[] = []): number | '0' {
    this.#bits ??= new Map(this.flags());
    return names.reduce((sum, name) => sum + (this.#bits?.get(name.toUpperCase()) ?? 0), 0);
  }

  /** Reads a list of server entries, each with the bit of a field and its value. */
  GetObj(entries: unknown = []): Rec {
    this.#names ??= new Map(this.flags().map(([name, bit]) => [String(bit), name.toLowerCase()]));
    const record: Rec = {};
    for (const entry of Array.isArray(entries) ? entries : []) {
      const name = isRecord(entry) && this.#names.get(String(entry.mask));
      if (name) record[name] = Object.values(entry.mask_value ?? {})[0];
    }
    return record;
  }

  protected flags(): [name: string, bit: number][] {
    return Object.entries(this);
  }
}

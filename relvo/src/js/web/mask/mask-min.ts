import type { Rec } from '../../types';
import { MaskMin as Flags } from '../../util/mask-min';

/** Reads a mask word; an empty or foreign one has no flags. */
const hasBit = (sum: unknown, bit: number): boolean => (Number(sum) & bit) !== 0;

/** The wanted fields: their names, or a switch for each. All of them when absent. */
export type FieldNames = readonly string[] | Record<string, unknown>;

/** The base of the tables of fields and flags that requests name and answers carry. */
export class MaskMin extends Flags {
  /** The sum for a list of names, or for a record of switches; every field when neither is given. */
  override Get(selection?: unknown): number | '0' {
    if (Array.isArray(selection)) return super.Get(selection.map(String)) || '0';
    if (typeof selection !== 'object' || selection === null) return this.GetAll();
    return this.Get(Object.keys(selection).filter((name) => Reflect.get(selection, name)));
  }

  GetAll(): number | '0' {
    return this.flags().reduce((sum, [, bit]) => sum + bit, 0) || '0';
  }

  /** Every flag's name in lower case, with "1" where its bit is set. */
  GetState(sum?: unknown): Record<string, '0' | '1'> {
    const states: Record<string, '0' | '1'> = {};
    for (const [name, bit] of this.flags())
      states[name.toLowerCase()] = hasBit(sum, bit) ? '1' : '0';
    return states;
  }

  isState(sum: unknown, name: string): boolean {
    const flag = this.flags().find(([known]) => known === name.toUpperCase());
    return flag !== undefined && hasBit(sum, flag[1]);
  }

  /**
   * Reads a list of server entries. When none of them fits, the fields of the mask `sum` are there
   * all the same, with what `fill` has for them.
   */
  override GetObj(entries?: unknown, sum?: unknown, fill: Rec = {}): Rec {
    const record = super.GetObj(entries);
    if (sum === undefined || Object.keys(record).length > 0) return record;
    const asked = this.flags().filter(([, bit]) => hasBit(sum, bit));
    return Object.fromEntries(
      asked.map(([name]) => [name.toLowerCase(), fill[name.toLowerCase()] || '']),
    );
  }
}

import type { PushRegistration, RequestOptions } from '../../../types';
import { shiftObjByOp } from '../../../util/shift-obj-by-op';
import { snakeCase } from '../../../util/snake-case';

type Shaping = Pick<PushRegistration | RequestOptions, 'addData' | 'shiftData'>;

/** Errors keep their text where a copy of their fields would lose it. */
const errorRecord = ({ message, name }: Error) => ({ name, message });

/**
 * A copy of an answer or push in the form that the library works with. Each call gives a tree of
 * its own, so no registration of an event sees what another made of the same push.
 */
export function shape(payload: unknown, { addData, shiftData }: Shaping): unknown {
  if (Array.isArray(payload)) return shiftObjByOp(snakeCase(payload), shiftData);
  if (typeof payload !== 'object' && payload !== undefined) return payload;
  const record = payload instanceof Error ? errorRecord(payload) : payload;
  return shiftObjByOp(snakeCase({ ...record, ...addData }), shiftData);
}

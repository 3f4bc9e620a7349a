import type { PushRegistration, RequestOptions } from '../../../types';
import { FEW } from '../../../util/in-slices';
import { isRecord } from '../../../util/is-record';
import { shiftObjByOp } from '../../../util/shift-obj-by-op';
import { snakeCase, snakeCaseInSlices } from '../../../util/snake-case';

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

/** The same for an answer. One with thousands of entries takes its time, and leaves some to the page. */
export function shapeAnswer(payload: unknown, shaping: Shaping): unknown {
  const isLong = (field: unknown) => Array.isArray(field) && field.length > FEW;
  if (!isRecord(payload) || !Object.values(payload).some(isLong)) return shape(payload, shaping);
  return snakeCaseInSlices({ ...payload, ...shaping.addData }).then((answer) =>
    shiftObjByOp(answer, shaping.shiftData),
  );
}

import { isRecord } from '../util/is-record';
import { errCode } from './err-code';

/** Does a result carry this code, as a text, at its top or in its envelope? */
export function isSuccess(result: unknown, code: string = errCode.SUCCESS): boolean {
  if (!isRecord(result)) return false;
  return [result, result.res, result.ret].some(
    (envelope) => isRecord(envelope) && envelope.err_code === code,
  );
}

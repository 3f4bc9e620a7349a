import type { HostResult } from '../../../host/channel';
import { type Rec, record, text } from '../../shared/read';

const NO_CODE = -3;

export const done: HostResult = { errCode: 0, errMsg: 'ok' };

export const failed = (errCode: number, errMsg?: string): HostResult => ({ errCode, errMsg });

/** The server's or the module's own code, wherever the answer carries it. */
export function codeOf(answer: Rec | undefined): number {
  const code = text(answer?.err_code) ?? text(record(answer?.res).err_code);
  return code ? Number(code) : NO_CODE;
}

export const messageOf = (answer: Rec | undefined): string | undefined =>
  text(answer?.err_msg) ?? text(record(answer?.res).err_msg);

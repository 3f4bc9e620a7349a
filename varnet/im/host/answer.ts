import type { HostResult } from '../../../host/channel';
import { codeOf, reasonOf } from '../../shared/answer';

/** What web apps are told when an answer has no code. */
const NO_CODE = -3;

export const done: HostResult = { errCode: 0, errMsg: 'ok' };

export const failed = (errCode: number, errMsg?: string): HostResult => ({ errCode, errMsg });

/** What the page's own modules or the server answered, as the host passes it on. */
export const resultOf = (answer: unknown) => ({
  errCode: codeOf(answer, NO_CODE),
  errMsg: reasonOf(answer) || undefined,
});

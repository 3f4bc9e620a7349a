import type { HostResult } from '../../../host/channel';
import { codeOf, reasonOf } from '../../shared/answers/answer';

/** What web apps are told when an answer has no code. */
const NO_CODE = -3;

/** Text recognition has its lines in a field of its own. */
export type PageAnswer = HostResult & { datas?: unknown };
/** Answers a request of the host; a few answer nothing. */
export type PageAction = (data?: unknown) => PageAnswer | undefined | Promise<PageAnswer>;
export type PageActions = Record<string, PageAction>;

export const done: HostResult = { errCode: 0, errMsg: 'ok' };

export const failed = (errCode: number, errMsg?: string): HostResult => ({ errCode, errMsg });

/** What the page's own modules or the server answered, as the host passes it on. */
export const resultOf = (answer: unknown) => ({
  errCode: codeOf(answer, NO_CODE),
  errMsg: reasonOf(answer) || undefined,
});

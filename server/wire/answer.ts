import type { StoredFile } from '../world/files';
import type { Fields } from './fields';

/** An HTTP answer that is no result record: a bare status, a page, a text. */
export class Raw {
  constructor(
    readonly status: number,
    readonly type = '',
    readonly body = '',
    readonly headers: Record<string, string> = {},
  ) {}
}

export const status = (code: number) => new Raw(code);
export const html = (body: string) => new Raw(200, 'text/html; charset=utf-8', body);
/** A value that is no record, as services outside answer. */
export const json = (value: unknown) =>
  new Raw(200, 'application/json; charset=utf-8', JSON.stringify(value));
export const plainText = (body: string) => new Raw(200, 'text/plain; charset=utf-8', body);

/** Thrown where a request makes no sense as HTTP. */
export class BadRequest extends Error {
  constructor(readonly status: number) {
    super(`HTTP ${status}`);
  }
}

/** Answered with the bytes of a file. */
export class Stored {
  constructor(readonly file: StoredFile) {}
}

export type Answer = Fields | Raw | Stored;

/** Thrown by a handler that turns its caller down; becomes the answer's code and message. */
export class Refusal extends Error {
  constructor(
    readonly code: string,
    message: string,
    readonly fields: Fields = {},
  ) {
    super(message);
  }
}

/** True for the usual answer, a record of result fields. */
export function isRecord(answer: Answer | undefined): answer is Fields {
  return answer !== undefined && !(answer instanceof Raw) && !(answer instanceof Stored);
}

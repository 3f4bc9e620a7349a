import { fill } from '../../../words/fill';
import { words } from '../../language';

/** Error records stay recognisable after they have travelled as JSON. */
const MARK = 'zelvox-miniapp-error';

type ErrorType = 'http' | 'network' | 'filesystem' | 'json' | 'unzip' | 'unknown';

/** What went wrong with a mini-app: a text for the user, and the details for the log. */
export class MiniAppError {
  readonly errClass = MARK;
  readonly errType: ErrorType;
  readonly errShow: string;
  readonly errDetail: unknown;

  private constructor(type: ErrorType | undefined, show: string | undefined, detail: unknown) {
    this.errType = type || 'unknown';
    this.errShow = show || words().miniApp.unknownError;
    this.errDetail = detail;
  }

  static make(type?: ErrorType, show?: string, detail?: unknown): MiniAppError {
    return new MiniAppError(type, show, detail);
  }

  static makeNetwork(detail: unknown): MiniAppError {
    return new MiniAppError('network', fill(words().miniApp.networkError, [1]), detail);
  }

  static makeHttp(status: number): MiniAppError {
    return new MiniAppError('http', fill(words().miniApp.networkError, [status]), String(status));
  }

  /** Takes a text, or the server's answer, which may say itself what is wrong. */
  static makeJson(detail: unknown): MiniAppError {
    const { err_msg: own } = Object(detail);
    const show = typeof own === 'string' && own ? own : words().miniApp.damagedData;
    return new MiniAppError('json', show, detail);
  }

  static makeFilesystem(detail: unknown): MiniAppError {
    return new MiniAppError('filesystem', words().miniApp.diskError, detail);
  }

  static makeUnzip(detail: unknown): MiniAppError {
    return new MiniAppError('unzip', words().miniApp.damagedPackage, detail);
  }

  /** The value, if it is an error record. */
  static has(value: unknown): MiniAppError | undefined {
    return Object(value).errClass === MARK ? (value as MiniAppError) : undefined;
  }

  toString(): string {
    return JSON.stringify(this, null, 2);
  }
}

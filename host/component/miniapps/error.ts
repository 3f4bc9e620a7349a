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
    this.errShow = show || '未知错误';
    this.errDetail = detail;
  }

  static make(type?: ErrorType, show?: string, detail?: unknown): MiniAppError {
    return new MiniAppError(type, show, detail);
  }

  static makeNetwork(detail: unknown): MiniAppError {
    return new MiniAppError('network', '网络错误(1)', detail);
  }

  static makeHttp(status: number): MiniAppError {
    return new MiniAppError('http', `网络错误(${status})`, String(status));
  }

  /** Takes a text, or the server's answer, which may say itself what is wrong. */
  static makeJson(detail: unknown): MiniAppError {
    const { err_msg: own } = Object(detail);
    const show = typeof own === 'string' && own ? own : '数据解析错误';
    return new MiniAppError('json', show, detail);
  }

  static makeFilesystem(detail: unknown): MiniAppError {
    return new MiniAppError('filesystem', '文件系统错误', detail);
  }

  static makeUnzip(detail: unknown): MiniAppError {
    return new MiniAppError('unzip', '解压缩错误', detail);
  }

  /** The value, if it is an error record. */
  static has(value: unknown): MiniAppError | undefined {
    return Object(value).errClass === MARK ? (value as MiniAppError) : undefined;
  }

  toString(): string {
    return JSON.stringify(this, null, 2);
  }
}

import QRCode from 'qrcode';
import { errCode } from '../../../helpers/err-code';
import { isSuccess } from '../../../helpers/is-success';
import type { Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';
import { within } from '../../../util/within';
import { getQRcodeAuth } from '../../fetch/login';

/** The QR code of a text as an image address: dots of `dot` pixels inside a white edge. */
export function createQrcodeByStr(text: string, dot = 20, edge = 30): string {
  const { size, data } = QRCode.create(text).modules;
  const width = size * dot + 2 * edge;
  const dots = [...data.keys()]
    .filter((index) => data[index])
    .map((index) => `M${index % size} ${Math.floor(index / size)}h1v1h-1z`);
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${width}" shape-rendering="crispEdges"><path fill="#fff" d="M0 0h${width}v${width}H0z"/><path transform="translate(${edge} ${edge}) scale(${dot})" d="${dots.join('')}"/></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

/** What every poll of a QR code sends, and the login after it. */
type PollData = {
  ip: string;
  dev_type?: string | number | undefined;
  client_ver?: string | undefined;
  client_umid?: string | undefined;
  qrcode_key: unknown;
  qrcode_port?: unknown;
  /** Milliseconds for which the server knows the code. */
  delayPeriod: number;
};

// The server holds a question for 10 s. One that takes longer may be lost, or only slow: the next is asked beside it.
const SILENCE_MS = 15_000;

// The code goes from the screen before the server forgets it.
const SHOWN_PART = 0.8;

/** Follows the newest QR code until it is confirmed, out of date, refused or given up. */
export class QrCodeWatch {
  #timer: ReturnType<typeof setTimeout> | undefined;
  #watched: { isOpen: boolean } | undefined;
  #asked = 0;

  constructor(
    private readonly report: (event: Rec) => void,
    private readonly login: (data: PollData & Rec) => Promise<Rec>,
  ) {}

  /**
   * Call this before fetching a new code. The result tells whether it is still the newest, and
   * wasn't given up.
   */
  ask(): () => boolean {
    this.stop();
    const asked = this.#asked;
    return () => asked === this.#asked;
  }

  async start(data: PollData): Promise<void> {
    this.stop();
    const code = { isOpen: true };
    this.#watched = code;
    this.#timer = setTimeout(() => {
      code.isOpen = false;
    }, data.delayPeriod * SHOWN_PART);

    const questions = new Set<Promise<Rec>>();
    while (code.isOpen) {
      // The server holds each question for some seconds, so the next one follows at once.
      const question: Promise<Rec> = getQRcodeAuth(data.ip, data).finally(() => {
        questions.delete(question);
      });
      questions.add(question);
      const answer = await within(SILENCE_MS, Promise.race(questions));
      if (this.#watched !== code) return;
      if (isSuccess(answer, errCode.REQUEST_TIMEOUT)) continue;
      if (isSuccess(answer, errCode.QRCODE_DIDNOTSCAN)) continue;
      this.report({ ...answer });
      if (isSuccess(answer)) await this.#logIn(data, answer.datas);
      return;
    }
    this.report({ err_code: errCode.QRCODE_EXPIRED });
  }

  stop(): void {
    this.#asked += 1;
    clearTimeout(this.#timer);
    this.#watched = undefined;
  }

  async #logIn(data: PollData, confirmed: unknown): Promise<void> {
    const auth_key = isRecord(confirmed) ? confirmed.auth_key : '';
    const datas = await this.login({ ...data, auth_key, login_type: '4' });
    this.report({ err_code: errCode.QRCODE_SUCCESS, datas });
  }
}

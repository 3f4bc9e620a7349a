import { page } from '../config/page';

/** Lets Esc call `close` until the answered function is called. Esc reaches the newest only. */
export function holdEsc(close: () => void, name: string): () => void {
  page._zxEscEvent?.on(close);
  page._zxEscEvent?.log(name);
  return () => releaseEsc(close, name);
}

export function releaseEsc(close: () => void, name: string): void {
  page._zxEscEvent?.off(close);
  page._zxEscEvent?.log(name);
}

import type { Rec } from '../types';
import { err } from './fetch';

/** The answer, or the failure "-5" when it takes longer than so many milliseconds. */
export function within(ms: number, answer: Promise<Rec>, giveUp?: () => void): Promise<Rec> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      resolve(err.res(err('-5')));
      giveUp?.();
    }, ms);
    answer.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

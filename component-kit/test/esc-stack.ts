import { page } from '../src/js/config/page';
import { settle } from './settle';

/** Gives the page an Esc stack like the shell's; answers what presses the key. */
export function provideEscStack(): { closers: (() => void)[]; press: () => Promise<void> } {
  const closers: (() => void)[] = [];
  const off = (close: () => void) => {
    if (closers.includes(close)) closers.splice(closers.indexOf(close), 1);
  };
  const on = (close: () => void) => {
    off(close);
    closers.unshift(close);
  };
  page._zxEscEvent = { on, off, log: () => {} };
  const press = () => {
    closers[0]?.();
    return settle();
  };
  return { closers, press };
}

import { miniApp as en } from '../../../words/en.json';
import { miniApp as zh } from '../../../words/zh.json';
import { speaker, write } from '../speaker';

export const { say, mark, speak } = speaker<keyof typeof zh>({ zh, en });

/** The name that an app or its page has of its own, or else what every app is called. */
export function writeName(element: HTMLElement, name?: string): void {
  if (name === undefined) mark(element, 'text', 'name');
  else write(element, name);
}

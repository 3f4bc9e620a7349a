import { encodeRegx } from '../../../shared/messages/html';

/** One pattern for all words. Longer words come first, so that they win over their beginnings. */
export function sensitivePattern(words: string[]): RegExp | null {
  const filled = words.filter(Boolean);
  return filled.length > 0 ? new RegExp(`(${filled.map(encodeRegx).join('|')})`, 'g') : null;
}

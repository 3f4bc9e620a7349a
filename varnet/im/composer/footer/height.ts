import { clamp } from 'lodash-es';
import { local } from '../../../shared/page/storage';

const KEY = 'msgInputHeight';
const STANDARD = 172;
export const MIN_HEIGHT = 160;
/** The head and a strip of the messages stay. */
const ABOVE = 68 + 50;

export const maxHeight = (): number => Math.max(MIN_HEIGHT, innerHeight - ABOVE);

/** Pixels, as the user last left them. */
export function footerHeight(): number {
  const stored = local.get(KEY);
  return clamp(typeof stored === 'number' ? stored : STANDARD, MIN_HEIGHT, maxHeight());
}

export const storeHeight = (height: number): void => local.set(KEY, height);

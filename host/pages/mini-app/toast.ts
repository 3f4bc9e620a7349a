/*
 * Shows a short notice after its delay and clears it when its time is up. A new toast replaces the
 * one before it.
 */
import { fields } from '../../component/util/read';
import { drawIcon, element, find } from '../dom';
import { words } from './words';

const SHORTEST_MS = 2000;
const LONGEST_MS = 30_000;

const ICONS = new Map<unknown, string>([
  ['success', 'saved'],
  ['error', 'failed'],
]);

/**
 * Anything that is no number becomes 0, hence no delay, or the shortest time.
 */
const wholeNumber = (value: unknown) => Math.round(Number(value)) || 0;

/** A line near the top. It goes when the time of any toast has run out. */
export function showToast(options: unknown): void {
  const { icon, title, duration, delay } = fields(options);
  const layer = find('.toast');
  // 500 becomes 2000, and 60000 becomes 30000.
  const time = Math.min(Math.max(wholeNumber(duration), SHORTEST_MS), LONGEST_MS);
  setTimeout(() => {
    const notice = element('div', 'notice');
    const iconName = ICONS.get(icon);
    if (iconName) {
      const sign = element('i', iconName);
      drawIcon(sign, iconName);
      notice.append(sign);
    }
    notice.append(element('span', '', words(title) || '-'));
    layer.replaceChildren(notice);
    setTimeout(() => layer.replaceChildren(), time);
  }, wholeNumber(delay));
}

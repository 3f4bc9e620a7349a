import { debounce } from 'lodash-es';
import { codeOf } from '../answers/answer';
import { mainAction } from '../page';

const TOKEN_INVALID = 10_000_007;
const REPEAT_MS = 1000;

const refreshToken = debounce(() => mainAction()?.loginInfo.refreshToken(true), 500);

/** Whether a request failed for its token; a new one is then fetched, once for all that fail together. */
export function checkRefreshToken(result: unknown): boolean {
  if (codeOf(result) !== TOKEN_INVALID) return false;
  refreshToken();
  return true;
}

const lastClicks = new WeakMap<EventTarget, number>();

interface Click {
  currentTarget: EventTarget | null;
  preventDefault(): void;
  stopPropagation(): void;
}

/** Stops the second click of a double click, so that a download starts once. */
export function preventRepeatClick(event: Click): boolean {
  const target = event.currentTarget;
  if (!target) return false;
  const now = Date.now();
  if (now - (lastClicks.get(target) ?? Number.NEGATIVE_INFINITY) < REPEAT_MS) {
    event.preventDefault();
    event.stopPropagation();
    return true;
  }
  lastClicks.set(target, now);
  return false;
}

export const pageIsHidden = (): boolean => !document.hasFocus() || document.hidden;

type Box = Pick<DOMRect, 'top' | 'bottom' | 'left' | 'right'>;

/** Whether two boxes share more than an edge. */
export const hasTangent = (a: Box, b: Box): boolean =>
  Math.max(a.top, b.top) < Math.min(a.bottom, b.bottom) &&
  Math.max(a.left, b.left) < Math.min(a.right, b.right);

interface ElementOptions<Tag extends keyof HTMLElementTagNameMap> {
  tagName?: Tag;
  attrs?: Record<string, string | number | boolean | null | undefined>;
  events?: Record<string, ((event: Event) => void) | null | undefined>;
  /** What is done with the element once it is on the page. */
  trigger?: 'click' | 'focus';
  /** Take it off the page again at once. */
  remove?: boolean;
  after?(element: HTMLElementTagNameMap[Tag]): void;
}

/** An element for one use, such as a link that starts a download. */
export function createEl<Tag extends keyof HTMLElementTagNameMap = 'a'>({
  tagName = 'a' as Tag, // the default of the type says the same
  attrs = {},
  events = {},
  trigger = 'click',
  remove = true,
  after,
}: ElementOptions<Tag>): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tagName);
  for (const [name, value] of Object.entries(attrs)) {
    if (value !== undefined && value !== null) element.setAttribute(name, String(value));
  }
  for (const [name, listener] of Object.entries(events)) {
    if (listener) element.addEventListener(name, listener);
  }
  document.body.append(element);
  after?.(element);
  element[trigger]();
  if (remove) element.remove();
  return element;
}

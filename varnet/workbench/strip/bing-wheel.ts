import { isEqual } from 'lodash-es';

const SETTLED_AFTER_MS = 100;
/** Pixels that don't count: boxes lie between whole ones. */
const TOLERANCE = 3;

interface Binding {
  /** Looks again at what is in view. */
  evaluate(): void;
  release(): void;
}

const bindings = new WeakMap<HTMLElement, Binding>();
/** What was told last of a strip, over all its bindings. */
const told = new WeakMap<HTMLElement, readonly number[]>();

function hiddenIn(strip: HTMLElement): number[] {
  const { left, right } = strip.getBoundingClientRect();
  return [...strip.children].flatMap((child, index) => {
    const box = child.getBoundingClientRect();
    return box.left < left - TOLERANCE || box.right > right + TOLERANCE ? [index] : [];
  });
}

function markEdges(strip: HTMLElement): void {
  const { scrollLeft, scrollWidth, clientWidth, parentElement } = strip;
  parentElement?.classList.toggle('show-left-shadow', scrollLeft > TOLERANCE);
  const hasMore = scrollWidth - scrollLeft - TOLERANCE > clientWidth;
  parentElement?.classList.toggle('show-right-shadow', hasMore);
}

/**
 * Lets the wheel scroll a strip sideways, marks the edges behind which there is more, and tells which
 * children aren't wholly in view. Binding a strip again replaces the earlier binding.
 */
export function bingWheelY2X(
  strip: HTMLElement,
  onHidden?: (indexes: readonly number[]) => void,
): Binding {
  bindings.get(strip)?.release();
  let timer: ReturnType<typeof setTimeout>;

  const evaluate = (): void => {
    markEdges(strip);
    if (!onHidden) return;
    const hidden = hiddenIn(strip);
    if (isEqual(hidden, told.get(strip) ?? [])) return;
    told.set(strip, hidden);
    onHidden(hidden);
  };
  const evaluateSoon = (): void => {
    clearTimeout(timer);
    timer = setTimeout(evaluate, SETTLED_AFTER_MS);
  };
  const onWheel = (event: WheelEvent): void => {
    if (Math.abs(event.deltaX) > Math.abs(event.deltaY)) return;
    event.preventDefault();
    strip.scrollLeft += event.deltaY;
  };

  strip.addEventListener('wheel', onWheel, { passive: false });
  strip.addEventListener('scroll', evaluateSoon);
  evaluateSoon();
  const binding = {
    evaluate,
    release() {
      clearTimeout(timer);
      strip.removeEventListener('wheel', onWheel);
      strip.removeEventListener('scroll', evaluateSoon);
    },
  };
  bindings.set(strip, binding);
  return binding;
}

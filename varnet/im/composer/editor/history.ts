import { isEqual } from 'lodash-es';
import type { QuoteDraft } from '../../../shared/types';
import type { AreaCaret, Place } from './caret';
import type { EditorState } from './state';

interface Step {
  html: string;
  quote: QuoteDraft | null;
  /** Where the caret stood after this step, and where it had gone when the next one began. */
  after: Place | null;
  next: Place | null;
}

/** Typing that belongs together is one step. */
export type Run = 'word' | 'blank' | 'delete';

const continues = (run: Run | undefined, before: Run | undefined): boolean =>
  run !== undefined && (run === before || (run === 'blank' && before === 'word'));

/** Changes only what differs: pictures that stay don't load again. */
function show(area: HTMLElement, html: string): void {
  const template = document.createElement('template');
  template.innerHTML = html;
  const wanted = [...template.content.childNodes];
  const held = [...area.childNodes];
  const isSame = (one?: Node, other?: Node): boolean => !!one && !!other && one.isEqualNode(other);
  let start = 0;
  while (isSame(held[start], wanted[start])) start += 1;
  let end = 0;
  const rest = Math.min(held.length, wanted.length) - start;
  while (end < rest && isSame(held.at(-1 - end), wanted.at(-1 - end))) end += 1;
  const following = held[held.length - end] ?? null;
  for (const node of held.slice(start, held.length - end)) node.remove();
  for (const node of wanted.slice(start, wanted.length - end)) area.insertBefore(node, following);
}

/** What can be undone. The browser's own history knows nothing of what the editor inserts. */
export function editHistory(area: HTMLElement, caret: AreaCaret, state: EditorState) {
  let steps: Step[] = [];
  let position = -1;
  let lastRun: Run | undefined;

  return {
    /** Before each change: undoing it brings the caret back here. */
    begin(): void {
      const step = steps[position];
      if (!step) return;
      const place = caret.place();
      if (!isEqual(place, step.next)) lastRun = undefined;
      step.next = place;
    },

    record(run?: Run): void {
      const { quote } = state;
      const html = area.innerHTML;
      const last = steps[position];
      if (last?.html === html && last.quote === quote) return;
      const place = caret.place();
      const isMore = position > 0 && continues(run, lastRun);
      steps = steps.slice(0, isMore ? position : position + 1);
      steps.push({ html, quote, after: place, next: place });
      position = steps.length - 1;
      lastRun = run;
    },

    /** Answers whether there was such a step. */
    go(by: number): boolean {
      const target = Math.min(Math.max(position + by, 0), steps.length - 1);
      const step = steps[target];
      if (!step || target === position) return false;
      position = target;
      lastRun = undefined;
      show(area, step.html);
      state.set({ quote: step.quote });
      const place = by < 0 ? step.next : step.after;
      if (place) caret.goTo(place);
      else caret.putAtEnd();
      return true;
    },

    hasUndo: (): boolean => position > 0,
    hasRedo: (): boolean => position + 1 < steps.length,

    clear(): void {
      steps = [];
      position = -1;
      lastRun = undefined;
    },
  };
}

export type EditHistory = ReturnType<typeof editHistory>;

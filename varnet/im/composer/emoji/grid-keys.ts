import { type FocusEvent, type KeyboardEvent, useState } from 'react';

/** How many stand in the first line. */
function columnsOf(all: readonly HTMLElement[]): number {
  const second = all.findIndex(({ offsetTop }) => offsetTop !== all[0]?.offsetTop);
  return second < 0 ? all.length : second;
}

function moveByKey(event: KeyboardEvent<HTMLElement>): void {
  const all = [...event.currentTarget.querySelectorAll<HTMLElement>(':scope > button')];
  const at = all.findIndex((one) => one.matches(':focus'));
  const steps: Readonly<Record<string, () => number>> = {
    ArrowRight: () => at + 1,
    ArrowLeft: () => at - 1,
    ArrowDown: () => at + columnsOf(all),
    ArrowUp: () => at - columnsOf(all),
    Home: () => 0,
    End: () => all.length - 1,
  };
  const step = steps[event.key];
  if (!step || at < 0) return;
  event.preventDefault();
  all[step()]?.focus();
}

/** For buttons that stand in lines: Tab stops at one of them, from which the arrows lead to the others. */
export function useGridKeys(count: number) {
  const [reached, setReached] = useState(0);
  const stop = Math.min(reached, count - 1);
  return {
    grid: {
      onKeyDown: moveByKey,
      onFocus({ currentTarget, target }: FocusEvent<HTMLElement>): void {
        setReached([...currentTarget.children].indexOf(target));
      },
    },
    tabIndexOf: (index: number): number => (index === stop ? 0 : -1),
  };
}

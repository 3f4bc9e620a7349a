import { useState } from 'react';
import { decadeOf, inMonth, type Shown } from './calendar';

/** 1 day and time, 2 day, 3 time. */
export type SelectType = 1 | 2 | 3;

type Mode = 'days' | 'months' | 'years' | 'time';

export interface View extends Shown {
  mode: Mode;
  /** First year of the shown decade. */
  startYear: number;
}

export interface PartProps {
  view: View;
  change(view: Partial<View>): void;
}

interface Chosen extends Shown {
  visible: boolean;
  selectType?: SelectType;
}

/** What the panel shows: what its owner chose, until the user turns the pages. */
export function useView(props: Chosen): [View, (change: Partial<View>) => void] {
  const { year, month, date, hour, minute, visible, selectType = 1 } = props;
  const source = [year, month, date, hour, minute, visible, selectType].join();
  const start = (): View => ({
    year,
    month,
    date,
    hour,
    minute,
    mode: selectType === 3 ? 'time' : 'days',
    startYear: decadeOf(year),
  });
  const [state, setState] = useState(() => ({ source, view: start() }));
  const current = state.source === source ? state : { source, view: start() };
  if (current !== state) setState(current);
  const change = (change: Partial<View>) =>
    setState({ source, view: inMonth({ ...current.view, ...change }) });
  return [current.view, change];
}

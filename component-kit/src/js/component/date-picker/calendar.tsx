import dayjs, { type Dayjs, type ManipulateType } from 'dayjs';
import generateConfig from 'rc-picker/es/generate/dayjs';
import PickerPanel from 'rc-picker/es/PickerPanel';
import { type KeyboardEvent, useState } from 'react';
import { prefixCalendar } from '../../config/prefix';
import type { DisabledTime } from './bounds';
import { chinese, language, table } from './texts';

export interface TimePanelProps {
  /** False leaves out the column of seconds. */
  showSecond?: boolean;
  className?: string;
}

interface CalendarProps {
  value?: Dayjs | null;
  /** Told each value that is settled on; `done` when nothing is left to choose. */
  onSelect?: (value: Dayjs, done: boolean) => void;
  disabledDate?: (day: Dayjs) => boolean;
  disabledTime?: (value: Dayjs | null) => DisabledTime;
  showTime?: TimePanelProps;
}

const STEPS: Record<string, [count: number, unit: ManipulateType] | undefined> = {
  ArrowLeft: [-1, 'day'],
  ArrowRight: [1, 'day'],
  ArrowUp: [-1, 'week'],
  ArrowDown: [1, 'week'],
  PageUp: [-1, 'month'],
  PageDown: [1, 'month'],
};

/** The style sheet draws the arrows. */
const ARROWS = { prevIcon: null, nextIcon: null, superPrevIcon: null, superNextIcon: null };

/** Days, and times beside them when asked for. */
export function Calendar(props: CalendarProps) {
  const { value = null, onSelect, disabledDate, disabledTime, showTime } = props;
  // The day that the arrow keys have reached, starting from `value`. Enter chooses it.
  const [reached, setReached] = useState<{ from: Dayjs | null; day: Dayjs }>();
  const shown = reached?.from === value ? reached.day : value;
  // The page that is shown: days, months or years. Choosing a year or a month doesn't choose a date
  // yet.
  const [mode, setMode] = useState('date');

  const moveByKey = (event: KeyboardEvent) => {
    const day = shown ?? dayjs();
    const step = STEPS[event.key];
    if (step) {
      const [count, unit] = step;
      setReached({ from: value, day: day.add(count, event.ctrlKey ? 'year' : unit) });
    } else if (event.key === 'Enter' && !(event.target instanceof HTMLButtonElement)) {
      if (!disabledDate?.(day)) onSelect?.(day, true);
    } else return;
    event.preventDefault();
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the panel inside takes the focus
    <div onKeyDown={moveByKey}>
      <PickerPanel<Dayjs>
        {...ARROWS}
        prefixCls={prefixCalendar}
        tabIndex={0}
        generateConfig={generateConfig}
        locale={{
          ...chinese,
          ...table.data,
          week: '',
          cellDateFormat: 'D',
          locale: language(),
          monthBeforeYear: language() === 'en',
        }}
        value={shown ?? undefined}
        onSelect={(next) => mode === 'date' && onSelect?.(next, !showTime)}
        onPanelChange={(_, next) => setMode(next)}
        // A month whose first and last days are ruled out may have others between them.
        disabledDate={disabledDate && ((day, { type }) => type === 'date' && disabledDate(day))}
        showTime={showTime && { showSecond: showTime.showSecond, disabledTime }}
      />
    </div>
  );
}

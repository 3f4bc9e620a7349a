/*
 * Offers hours and minutes in two scrolling columns. The chosen hour and minute belong to the
 * parent: a click passes the entry to setHour or setMinute, and the new value comes back as a
 * prop, on which the column scrolls to it. The list of entries is built once and keeps its
 * disabled marks while the panel is mounted.
 */
import { classNames } from 'component-kit/class-names';
import { range } from 'lodash-es';
import { useLayoutEffect, useRef, useState } from 'react';
import { getText } from '../../lang';
import { stringCover } from '../../shared-utils/formats';
import { moveByKey } from './move-by-key';

/**
 * Hours from 0 to 23 and minutes from 0 to 59; a list that is left out disables nothing.
 */
export interface DisabledTime {
  disabledHours?: readonly number[];
  disabledMinutes?: readonly number[];
}

interface TimeEntry {
  key: number;
  text: string;
  disabled: boolean;
}

/**
 * Disabled entries are still buttons that take the focus, so the arrows stop on them too.
 */
const moveInColumn = moveByKey({ ArrowUp: -1, ArrowDown: 1 });

/**
 * The key of an entry is also its place in the list, which Column relies on when it scrolls.
 */
const entries = (count: number, disabled: readonly number[] = []): TimeEntry[] =>
  range(count).map((key) => ({
    key,
    text: String(stringCover(key)),
    disabled: disabled.includes(key),
  }));

function Column(props: {
  title: string;
  list: readonly TimeEntry[];
  value: number;
  onPick(entry: TimeEntry): void;
}) {
  const { title, list, value, onPick } = props;
  const box = useRef<HTMLUListElement>(null);
  // The chosen entry stands at the top.
  useLayoutEffect(() => {
    // The height of the first entry stands for all of them: at 30 pixels, hour 8 scrolls to 240.
    // Entries of different heights would break this. An empty list gives 0.
    const height = box.current?.querySelector('li')?.offsetHeight ?? 0;
    box.current?.scrollTo({ top: value * height });
  }, [value]);
  return (
    <div className="time-picker-column">
      <p>{title}</p>
      <ul ref={box} className="scroll" aria-label={title} onKeyDown={moveInColumn}>
        {list.map((entry) => (
          <li key={entry.key}>
            <button
              type="button"
              className={classNames(entry.disabled && 'disable', entry.key === value && 'active')}
              aria-pressed={entry.key === value}
              aria-disabled={entry.disabled}
              tabIndex={entry.key === value ? 0 : -1}
              onClick={() => !entry.disabled && onPick(entry)}
            >
              {entry.text}
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}

interface TimePickerPanelProps {
  hour: number;
  minute: number;
  /** Asked once. */
  disabledTime?(): DisabledTime;
  setHour(entry: TimeEntry): void;
  setMinute(entry: TimeEntry): void;
}

export function TimePickerPanel(props: TimePickerPanelProps) {
  const { hour, minute, disabledTime, setHour, setMinute } = props;
  // Asked on mounting, so disabled minutes cannot follow the chosen hour. DatePickerPanel mounts
  // this panel anew whenever its mode turns to time, and then the rules are asked again.
  const [{ hours, minutes }] = useState(() => {
    const { disabledHours, disabledMinutes } = disabledTime?.() ?? {};
    return { hours: entries(24, disabledHours), minutes: entries(60, disabledMinutes) };
  });
  return (
    <div className="time-picker-panel">
      <Column title={getText('datePicker.hour', '时')} list={hours} value={hour} onPick={setHour} />
      <Column
        title={getText('datePicker.minute', '分')}
        list={minutes}
        value={minute}
        onPick={setMinute}
      />
    </div>
  );
}

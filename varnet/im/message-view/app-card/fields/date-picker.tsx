import dayjs, { type Dayjs } from 'dayjs';
import { useState } from 'react';
import { number, text } from '../../../../shared/values/read';
import { DatePickerInput } from '../../../../shared/widgets/date-picker';
import { type FieldProps, FieldRow, useFocusOnFailure } from './field';

const MOMENT = { selectType: 1, showTime: true, showToday: true } as const;
const DAY = { selectType: 2, showTime: false, showToday: false } as const;
const TIME = { selectType: 3, showTime: true, showToday: true } as const;

/** The panels and the format of each kind of field. Unknown kinds are days. */
const KINDS: Readonly<
  Record<string, { format: string; panels: typeof MOMENT | typeof DAY | typeof TIME }>
> = {
  0: { format: 'YYYY-MM-DD HH:mm', panels: MOMENT },
  2: { format: 'HH:mm', panels: TIME },
};
const DATE = { format: 'YYYY-MM-DD', panels: DAY };

/**
 * A key for the picker, which only follows the user: when the value changes from elsewhere, a new
 * picker is made.
 */
function useTurn(value: number) {
  const [known, setKnown] = useState({ value, turn: 0 });
  if (known.value !== value) setKnown({ value, turn: known.turn + 1 });
  const keep = (next: number) => setKnown(({ turn }) => ({ value: next, turn }));
  return { turn: known.turn, keep };
}

/** A date, a time, or both. */
export function DatePickerField(props: FieldProps) {
  const { main, disabled, failed, enter } = props;
  const { childtype, datepicker, mindate, maxdate, hint } = main.input;
  const { format, panels } = KINDS[text(childtype) || '0'] ?? DATE;
  const seconds = number(datepicker);
  const { turn, keep } = useTurn(seconds);
  const box = useFocusOnFailure<HTMLDivElement>(failed);
  const moment = dayjs.unix(seconds);
  const stored = seconds && moment.isValid() ? moment : null;

  const isOutside = (day: Dayjs): boolean => {
    const [first, last] = [number(mindate), number(maxdate)];
    if (first && day.unix() < first) return true;
    return last > 0 && day.isAfter(dayjs.unix(last).endOf('day'));
  };
  // Leaving the panel sends what the field shows, even if the user has chosen nothing.
  const take = (moment: Dayjs | null) => {
    const next = moment?.unix() ?? 0;
    keep(next);
    enter({ datepicker: next || undefined });
  };
  return (
    <FieldRow {...props} hasLine={!disabled}>
      <div className="card-value" ref={box}>
        {disabled ? (
          (stored ?? dayjs()).format(format)
        ) : (
          <DatePickerInput
            key={turn}
            {...panels}
            defaultValue={stored}
            format={format}
            placeholder={text(hint) ?? ''}
            disabledDate={isOutside}
            onChange={take}
            onOk={take}
          />
        )}
      </div>
    </FieldRow>
  );
}

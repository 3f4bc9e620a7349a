/*
 * Draws the top row of the picker: the current year and month as buttons, with arrows on either
 * side. It holds no state; each click sends a partial view to change, and the new view comes back
 * as a prop. The mode decides what the arrows turn and which titles are there.
 */
import type { MouseEventHandler, ReactNode } from 'react';
import { getText } from '../../lang';
import { SvgIcon } from '../svg-icon';
import { decadeOf, monthAfter } from './calendar';
import type { PartProps, View } from './view';

/**
 * The year arrow does not step back past this: from 1919 a step to 1918 is ignored.
 */
const FIRST_YEAR = 1919;
const TITLE_MONTHS = Array.from({ length: 12 }, (_, index) => `${index + 1}月`);

const yearText = (year: number): string => getText('datePicker.year', '{text}年', { text: year });

function Turn(props: {
  className: string;
  label: string;
  icon: string;
  onClick: MouseEventHandler;
}) {
  const { className, label, icon, onClick } = props;
  return (
    <button type="button" className={className} title={label} aria-label={label} onClick={onClick}>
      <SvgIcon type={icon} />
    </button>
  );
}

/** What is shown, and the ways to what lies before and after it. */
export function Head({ view, change, isTime }: PartProps & { isTime: boolean }) {
  // startYear matters for the list of years alone; the other modes go by year and month.
  const { mode, year, month, startYear } = view;
  // In the list of years a step moves the shown decade by ten and leaves the chosen year as it is.
  // In the other modes it changes the year itself.
  const turnYears = (step: 1 | -1) => () => {
    if (mode === 'years') change({ startYear: startYear + step * 10 });
    else if (step > 0 || year + step >= FIRST_YEAR) change({ year: year + step });
  };
  // monthAfter carries into the year, so December goes on to January of the next one. The day is
  // fitted to the new month later, by the change of useView.
  const turnMonths = (step: 1 | -1) => () => change(monthAfter(view, step));
  const hasMonths = mode === 'days' || mode === 'time';
  // The title of the year passes startYear along with the mode, because the year arrows change
  // year without it: after a step from 2029 to 2030 the list has to open at 2030.
  const title = (text: string, next: Partial<View>): ReactNode => (
    <button type="button" disabled={isTime} onClick={() => change(next)}>
      {text}
    </button>
  );
  // The last year is included: 2020 gives 2020 to 2029.
  const label = getText('datePicker.decade', '{text}年-{text1}年', {
    text: startYear,
    text1: startYear + 9,
  });
  return (
    <div className="datepicker-head">
      {!isTime && (
        <Turn
          className="datepicker-prev-year-btn"
          label={getText('datePicker.previousYear', '上一年')}
          icon="btn_dleft"
          onClick={turnYears(-1)}
        />
      )}
      {!isTime && hasMonths && (
        <Turn
          className="datepicker-prev-month-btn"
          label={getText('datePicker.previousMonth', '上个月')}
          icon="btn_left"
          onClick={turnMonths(-1)}
        />
      )}
      <div className="datepicker-title" aria-live="polite">
        {mode === 'years' ? (
          <span className="disible">{label}</span>
        ) : (
          title(yearText(year), { mode: 'years', startYear: decadeOf(year) })
        )}
        {hasMonths &&
          title(getText('datePicker.titleMonths', TITLE_MONTHS)[month - 1] ?? '', {
            mode: 'months',
          })}
      </div>
      {!isTime && hasMonths && (
        <Turn
          className="datepicker-next-month-btn"
          label={getText('datePicker.nextMonth', '下个月')}
          icon="btn_left"
          onClick={turnMonths(1)}
        />
      )}
      {!isTime && (
        <Turn
          className="datepicker-next-year-btn"
          label={getText('datePicker.nextYear', '下一年')}
          icon="btn_dleft"
          onClick={turnYears(1)}
        />
      )}
    </div>
  );
}

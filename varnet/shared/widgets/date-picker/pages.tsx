/*
 * Holds the three pages of the calendar: the grid of days and the lists of months and years. Days
 * reports a full moment through onPick, since a day is a real choice. Months and Years merely
 * change the view and lead back to the days, where the choice is made.
 */
import { classNames } from 'component-kit/class-names';
import dayjs, { type Dayjs } from 'dayjs';
import { getText } from '../../lang';
import { daysOf, yearsOf } from './calendar';
import { moveByKey } from './move-by-key';
import type { PartProps, View } from './view';

const MONTHS = '一月 二月 三月 四月 五月 六月 七月 八月 九月 十月 十一月 十二月'.split(' ');
const WEEKDAYS = [...'一二三四五六日'];

/**
 * Both are asked about all 42 cells whenever the grid renders, so they should be quick and free of
 * side effects. The days come with the shown hour and minute, not at midnight.
 */
export interface DayRules {
  disabledDate?(day: Dayjs): boolean;
  unimportantDate?(day: Dayjs): boolean;
}

/**
 * A row is a week, so up and down move by seven. Past the last cell there is no button, and the
 * focus stays.
 */
const moveInGrid = moveByKey({ ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 });

export function Days(
  props: DayRules & {
    view: View;
    onPick(day: Dayjs): void;
  },
) {
  const { view, disabledDate, unimportantDate, onPick } = props;
  const today = dayjs();
  return (
    <div className="datepicker-days">
      <div className="datepicker-weekdays">
        {getText('datePicker.weekdays', WEEKDAYS).map((name) => (
          <span key={name}>{name}</span>
        ))}
      </div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the days inside hear the arrow keys here */}
      <div className="datepicker-grid" onKeyDown={moveInGrid}>
        {daysOf(view).map((day) => {
          // The months of dayjs begin at 0, those of the view at 1.
          const isOther = day.month() + 1 !== view.month;
          // A date can appear twice in the grid: September 2024 also shows 26 August. Requiring
          // the own month leaves one active day, which is also the one that Tab reaches.
          const isActive = !isOther && day.date() === view.date;
          // Given as aria-disabled and checked on click, so that the arrow keys can still pass
          // over the day.
          const isDisabled = disabledDate?.(day) === true;
          return (
            <button
              key={day.format('MM-DD')}
              type="button"
              className={classNames(
                day.isSame(today, 'day') && 'today',
                isActive && 'active',
                isOther && 'last-date',
                isDisabled && 'disible',
                unimportantDate?.(day) && 'unimportant',
              )}
              aria-label={day.format('YYYY-MM-DD')}
              aria-pressed={isActive}
              aria-disabled={isDisabled}
              tabIndex={isActive ? 0 : -1}
              onClick={() => !isDisabled && onPick(day)}
            >
              {day.format('DD')}
            </button>
          );
        })}
      </div>
    </div>
  );
}

/**
 * Choosing a month can shorten the day: from 31 January, February gives its last day.
 */
export function Months({ view, change }: PartProps) {
  const now = dayjs();
  const isThisYear = now.year() === view.year;
  return (
    <div className="datepicker-list">
      {getText('datePicker.months', MONTHS).map((name, index) => (
        <button
          key={name}
          type="button"
          className={classNames(
            isThisYear && now.month() === index && 'tomonth',
            view.month === index + 1 && 'active',
          )}
          onClick={() => change({ month: index + 1, mode: 'days' })}
        >
          {name}
        </button>
      ))}
    </div>
  );
}

/**
 * Years outside the decade are marked but can be chosen: the list for 2020 runs to 2031, so 2030
 * and 2031 are marked.
 */
export function Years({ view, change }: PartProps) {
  const { year: current, startYear } = view;
  return (
    <div className="datepicker-list">
      {yearsOf(startYear).map((year) => (
        <button
          key={year}
          type="button"
          className={classNames(
            (year < startYear || year > startYear + 9) && 'disible',
            year === current && 'active',
          )}
          onClick={() => change({ year, mode: 'days' })}
        >
          {year}
        </button>
      ))}
    </div>
  );
}

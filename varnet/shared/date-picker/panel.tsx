/*
 * Draws a calendar panel in which the user turns pages and picks a day, month, year or time. One
 * view holds the shown date, the mode and the decade; the parts read it and hand partial changes
 * back, which are merged into it. A picked day is reported at once, while an hour or minute stays
 * in the view until the user confirms. Whenever the owner passes other values, the view starts
 * anew from them.
 */
import './date-picker.css';
import { classNames } from 'component-kit/class-names';
import { holdEsc } from 'component-kit/esc';
import { keepTabInside, useFocusInside } from 'component-kit/focus';
import { useOutside } from 'component-kit/outside';
import { useStable } from 'component-kit/use-stable';
import dayjs, { type Dayjs } from 'dayjs';
import {
  type CSSProperties,
  type MouseEventHandler,
  type ReactNode,
  useEffect,
  useRef,
  useState,
} from 'react';
import { getText } from '../lang';
import { SvgIcon } from '../svg-icon';
import { daysOf, decadeOf, inMonth, momentOf, monthAfter, type Shown, yearsOf } from './calendar';
import { moveByKey } from './move-by-key';
import { type DisabledTime, TimePickerPanel } from './time-panel';

/** 1 day and time, 2 day, 3 time. */
type SelectType = 1 | 2 | 3;

/**
 * Months count from 1 here, but from 0 in Day.js, hence the `+ 1` wherever a Day.js month is read.
 */
export interface DatePickerPanelProps extends Shown {
  visible: boolean;
  style?: CSSProperties;
  selectType?: SelectType;
  /** Offers the present moment. */
  showToday?: boolean;
  /** Offers the time, and asks to confirm. */
  showTime?: boolean;
  /**
   * Also turns off the button for the present moment when today is disabled.
   */
  disabledDate?(day: Dayjs): boolean;
  /**
   * Changes only the look of a day, which can still be picked.
   */
  unimportantDate?(day: Dayjs): boolean;
  disabledTime?(): DisabledTime;
  datePickerBoxCls?: string;
  format?: string;
  /**
   * Called for a picked day and for the present moment, with the text in `format`. Turning pages
   * or changing the time doesn't call it.
   */
  onChange?(value: Dayjs, text: string): void;
  onOk?(value: Dayjs): void;
  /**
   * The panel has hidden itself by then, whether or not the owner changes `visible`.
   */
  onBlur?(): void;
}

const FIRST_YEAR = 1919;
const MONTHS = '一月 二月 三月 四月 五月 六月 七月 八月 九月 十月 十一月 十二月'.split(' ');
const TITLE_MONTHS = MONTHS.map((_, index) => `${index + 1}月`);
const WEEKDAYS = [...'一二三四五六日'];

const yearText = (year: number): string => getText('datePicker.year', '{text}年', { text: year });

/**
 * Choosing from the months or years leads back to the days. The time is reached from the foot, or
 * is the only mode with `selectType` 3.
 */
type Mode = 'days' | 'months' | 'years' | 'time';

interface View extends Shown {
  mode: Mode;
  /** First year of the shown decade. */
  startYear: number;
}

interface PartProps {
  view: View;
  change(view: Partial<View>): void;
}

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

function Head({ view, change, isTime }: PartProps & { isTime: boolean }) {
  const { mode, year, month, startYear } = view;
  // In the list of years a step moves the shown decade, say from 2020 to 2030, and leaves the
  // chosen year as it is. Elsewhere it moves the year itself.
  const turnYears = (step: 1 | -1) => () => {
    if (mode === 'years') change({ startYear: startYear + step * 10 });
    else if (step > 0 || year + step >= FIRST_YEAR) change({ year: year + step });
  };
  const turnMonths = (step: 1 | -1) => () => change(monthAfter(view, step));
  // In the list of months the year can still be turned, but a month's step or title would have no
  // use there.
  const hasMonths = mode === 'days' || mode === 'time';
  // Disabled in a panel for the time alone, as the lists would lead on to the days.
  const title = (text: string, next: Partial<View>): ReactNode => (
    <button type="button" disabled={isTime} onClick={() => change(next)}>
      {text}
    </button>
  );
  // A decade that starts with 2020 reads 2020年-2029年.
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

/**
 * The steps count days: a row is a week, so up and down keep the weekday.
 */
const moveInGrid = moveByKey({ ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 });

function Days(
  props: Pick<DatePickerPanelProps, 'disabledDate' | 'unimportantDate'> & {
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
          // The grid can hold days of the neighbouring months. Picking one turns the page too,
          // since its own year and month go into the view.
          const isOther = day.month() + 1 !== view.month;
          // The month matters: with the 30th chosen, a 30th of the month before could be marked as
          // well.
          const isActive = !isOther && day.date() === view.date;
          const isDisabled = disabledDate?.(day) === true;
          // `aria-disabled` leaves a disabled day within reach of the focus, so the click handler
          // has to refuse it. Only the active day is a tab stop; the others have `tabIndex` -1.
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

function Months({ view, change }: PartProps) {
  const now = dayjs();
  // The current month is marked only on the page of the current year: in May 2024, the May of 2023
  // stays plain.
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

function Years({ view, change }: PartProps) {
  // The decade can be turned away from the chosen year, which is then marked only where it is
  // listed. With `startYear` 2020, a listed 2019 or 2030 looks dimmed but can be clicked.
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

function Foot({ view, change, ...props }: PartProps & DatePickerPanelProps) {
  const { showToday, showTime, selectType = 1, disabledDate, format = 'YYYY-MM-DD' } = props;
  if (!showToday && !showTime) return null;
  const isTodayOff = disabledDate?.(dayjs()) === true;
  // Here it means the mode of the moment, whereas in `Head` the same name means a panel for the
  // time alone.
  const isTime = view.mode === 'time';
  // Confirms and reports in one go, with `onOk` first. The view isn't touched: it follows once the
  // owner passes the new values.
  const pickNow = () => {
    const now = dayjs();
    props.onOk?.(now);
    props.onChange?.(now, now.format(format));
  };
  return (
    <div className="datepicker-foot">
      {showToday && (
        <button
          type="button"
          className={classNames(isTodayOff && 'today-disible')}
          disabled={isTodayOff}
          onClick={pickNow}
        >
          {getText('datePicker.now', '现在')}
        </button>
      )}
      {showTime && (
        <div className="datepicker-foot-right">
          {selectType !== 3 && (
            <button type="button" onClick={() => change({ mode: isTime ? 'days' : 'time' })}>
              {isTime
                ? getText('datePicker.pickDate', '选择日期')
                : getText('datePicker.pickTime', '选择时间')}
            </button>
          )}
          <button
            type="button"
            className="datepicker-success"
            onClick={() => props.onOk?.(momentOf(view))}
          >
            {getText('datePicker.ok', '确定')}
          </button>
        </div>
      )}
    </div>
  );
}

/** What the panel shows: what its owner chose, until the user turns the pages. */
function useView(props: DatePickerPanelProps): [View, (change: Partial<View>) => void] {
  const { year, month, date, hour, minute, visible, selectType = 1 } = props;
  // All that the owner decides, as one text to compare, such as `2024,5,31,10,30,true,1`.
  // `visible` is part of it, so a panel that is closed and opened again forgets the pages turned
  // before.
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
  // While the text is the same, the user's own turning stands. If the owner goes from month 5 to
  // 6, the texts differ and the view starts from the props in this very drawing, with no stale
  // page in between.
  const current = state.source === source ? state : { source, view: start() };
  // Setting state while drawing makes React draw again at once. The next pass finds equal texts
  // and keeps the state, which ends the loop.
  if (current !== state) setState(current);
  // Merges into the view of this drawing, not into the latest state: of two calls from one
  // drawing, the second would drop the first. Values that belong together go into one call.
  const change = (change: Partial<View>) =>
    setState({ source, view: inMonth({ ...current.view, ...change }) });
  return [current.view, change];
}

/** A calendar, with lists of months and years and a panel for the time. */
export function DatePickerPanel(props: DatePickerPanelProps) {
  const { visible, style, selectType = 1, format = 'YYYY-MM-DD', datePickerBoxCls } = props;
  const [view, change] = useView(props);
  // Lets the panel close by itself while its owner still has `visible` set.
  const [isHidden, hide] = useState(false);
  const isShown = visible && !isHidden;
  // Forgotten as soon as the owner hides the panel too, so that the next `visible` opens it again.
  if (!visible && isHidden) hide(false);

  const blur = useStable(() => {
    hide(true);
    props.onBlur?.();
  });
  // While the panel is shown, a click outside it closes it in the same way as Esc does below.
  const region = useOutside(isShown, blur, ['click']);
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => region.add(box.current), [region]);
  useFocusInside(box, isShown, 'button.active');
  // What `holdEsc` returns is the effect's cleanup, run when the panel is hidden or unmounted.
  useEffect(() => (isShown ? holdEsc(blur, 'DatePicker') : undefined), [isShown, blur]);

  const pick = (day: Dayjs) => {
    // Year, month and date go in together, so a day of a neighbouring month lands on its own page.
    // Disabled days don't get here, as `Days` holds them back.
    change({ year: day.year(), month: day.month() + 1, date: day.date() });
    props.onChange?.(day, day.format(format));
  };
  return (
    <div
      ref={box}
      className={classNames(
        'panel-datepicker-box',
        !isShown && 'panel-datepicker-box-hidden',
        datePickerBoxCls,
      )}
      style={style}
      role="dialog"
      tabIndex={-1}
      onKeyDown={keepTabInside}
      aria-label={getText('datePicker.placeholder', '选择日期')}
    >
      <Head view={view} change={change} isTime={selectType === 3} />
      <div className="datepicker-body">
        {view.mode === 'days' && <Days {...props} view={view} onPick={pick} />}
        {view.mode === 'months' && <Months view={view} change={change} />}
        {view.mode === 'years' && <Years view={view} change={change} />}
        {view.mode === 'time' && (
          <TimePickerPanel
            hour={view.hour}
            minute={view.minute}
            disabledTime={props.disabledTime}
            setHour={({ key }) => change({ hour: key })}
            setMinute={({ key }) => change({ minute: key })}
          />
        )}
      </div>
      <Foot {...props} view={view} change={change} />
    </div>
  );
}

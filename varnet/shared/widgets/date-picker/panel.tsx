/*
 * Puts head, page and foot together into one dialog around a single view from useView. The parts
 * change that view, and its mode decides which page is drawn. The owner hears of a picked day
 * through onChange and of a confirmed moment through onOk. Clicks outside and Escape share one way
 * out, blur, which hides the panel and tells the owner.
 */
import './date-picker.css';
import { classNames } from 'component-kit/class-names';
import { holdEsc } from 'component-kit/esc';
import { keepTabInside, useFocusInside } from 'component-kit/focus';
import { useOutside } from 'component-kit/outside';
import { useStable } from 'component-kit/use-stable';
import dayjs, { type Dayjs } from 'dayjs';
import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { getText } from '../../lang';
import { momentOf, type Shown } from './calendar';
import { Head } from './head';
import { type DayRules, Days, Months, Years } from './pages';
import { type DisabledTime, TimePickerPanel } from './time-panel';
import { type PartProps, type SelectType, useView } from './view';

export interface DatePickerPanelProps extends Shown, DayRules {
  visible: boolean;
  style?: CSSProperties;
  /**
   * The value 3 opens the panel on the time, locks the titles of the head and takes away the
   * switch between date and time.
   */
  selectType?: SelectType;
  /** Offers the present moment. */
  showToday?: boolean;
  /** Offers the time, and asks to confirm. */
  showTime?: boolean;
  disabledTime?(): DisabledTime;
  datePickerBoxCls?: string;
  format?: string;
  /**
   * The text is value in the panel's own format prop, which is year, month and day by default.
   */
  onChange?(value: Dayjs, text: string): void;
  /**
   * Choosing an hour or a minute calls neither this nor onChange. It changes the view, whose time
   * goes along with the next picked day or with the confirmation.
   */
  onOk?(value: Dayjs): void;
  onBlur?(): void;
}

function Foot({ view, change, ...props }: PartProps & DatePickerPanelProps) {
  const { showToday, showTime, selectType = 1, disabledDate, format = 'YYYY-MM-DD' } = props;
  if (!showToday && !showTime) return null;
  // The rule for days also governs the button for the present moment.
  const isTodayOff = disabledDate?.(dayjs()) === true;
  const isTime = view.mode === 'time';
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

/** A calendar, with lists of months and years and a panel for the time. */
export function DatePickerPanel(props: DatePickerPanelProps) {
  const { visible, style, selectType = 1, format = 'YYYY-MM-DD', datePickerBoxCls } = props;
  // New date, time, visible or selectType props discard the turned pages, so a panel that is
  // opened again starts from the owner's choice.
  const [view, change] = useView(props);
  // Lets the panel close itself even when the owner passes no onBlur and leaves visible true.
  const [isHidden, hide] = useState(false);
  const isShown = visible && !isHidden;
  // Once the owner has closed the panel too, the flag is cleared; otherwise the next opening would
  // stay hidden. The condition is false after that, so this does not loop.
  if (!visible && isHidden) hide(false);

  const blur = useStable(() => {
    hide(true);
    props.onBlur?.();
  });
  const region = useOutside(isShown, blur, ['click']);
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => region.add(box.current), [region]);
  // The class active is how the pages and the time columns mark the chosen entry; renaming it
  // there would break this selector.
  useFocusInside(box, isShown, 'button.active');
  // What holdEsc returns serves as the cleanup of the effect, so it runs when the panel is hidden
  // or removed.
  useEffect(() => (isShown ? holdEsc(blur, 'DatePicker') : undefined), [isShown, blur]);

  const pick = (day: Dayjs) => {
    // Year, month and date go in together, since change fits the date to the month: 31 January
    // picked from the page of February would shrink to 29 if the month stayed behind. A day of a
    // neighbouring month also turns the page to it.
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

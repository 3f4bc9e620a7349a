/*
 * Draws a read-only field that opens a floating calendar, with a second field for typing a date.
 * Clicks, typed dates and the button for the present moment meet in `settle`, which pulls the date
 * between the bounds, reports it and stores it. Opening and closing go through `show`, be it by a
 * key, a click elsewhere, Esc or a final choice. The picker owns its value: once mounted, it
 * reports changes to the parent but takes none from it. The import below is needed for its effect,
 * which sets the page's date names.
 */
import './locale';
import dayjs, { type Dayjs } from 'dayjs';
import { type ChangeEvent, useEffect, useState } from 'react';
import { prefixDatePicker } from '../../config/prefix';
import { type LangProps, langMix } from '../../helpers/lang-mix';
import type { Texts } from '../../helpers/lang-table';
import { classNames } from '../../util/class-names';
import { holdEsc } from '../../util/esc';
import { keepTabInside } from '../../util/focus';
import { RegionContext, useOutside } from '../../util/outside';
import { PromiseClass } from '../../util/promise-class';
import { useStable } from '../../util/use-stable';
import { isEnter } from '../../util/use-typed';
import { Button } from '../button';
import { Floating } from '../floating';
import { Input } from '../input';
import {
  boundOf,
  type DateInput,
  type DisabledTime,
  disabledTimeOf,
  isBetweenDay,
  pullInside,
} from './bounds';
import { Calendar, type TimePanelProps } from './calendar';
import { followPageLanguage, language, table } from './texts';

export interface DatePickerProps {
  /** Read once; by default the moment at which the page was loaded. */
  defaultValue?: DateInput | null;
  /**
   * A moment, not just a day: on its own day the earlier times are closed. Nothing, or 0, means no
   * bound.
   */
  minDate?: DateInput | null;
  maxDate?: DateInput | null;
  /** In place of the rule that the two bounds make. */
  disabledDate?: (day: Dayjs) => boolean;
  /**
   * Replaces the closed times that follow from the bounds. `settle` still pulls the value between
   * them.
   */
  disabledDateTime?: (value: Dayjs | null) => DisabledTime;
  /** Adds the time of day. */
  showTime?: boolean | TimePanelProps | null;
  placeholder?: string;
  /** Changes the texts of all date pickers of the page. */
  lang?: Texts;
  /**
   * Gets the value after it was pulled between the bounds, even if it equals the one before.
   */
  onChange?: (value: Dayjs) => void;
  onOpenChange?: (open: boolean) => void;
}

/**
 * Taken once, when the module loads, so all pickers without a default start from the same moment.
 */
const LOADED = Date.now();
const OPENING_KEYS = ['Enter', ' ', 'ArrowDown'];

interface DateFieldProps {
  value: Dayjs | null;
  format: string;
  placeholder: string;
  onType: (value: Dayjs) => void;
  onEnter: () => void;
}

/** Takes a typed date as soon as it is complete. */
function DateField({ value, format, placeholder, onType, onEnter }: DateFieldProps) {
  // The text counts only for the value it was typed over. An unfinished text leaves `value` alone
  // and so stays; once `value` is another object, `for` no longer matches and the field shows the
  // new value formatted.
  const [typed, setTyped] = useState<{ for: Dayjs | null; text: string }>();
  const formatted = value?.locale(language()).format(format) ?? '';
  const type = ({ target }: ChangeEvent<HTMLInputElement>) => {
    // The last argument asks for strict parsing. With the format 'YYYY年M月D日', "2024年3月5" isn't
    // valid yet; the closing 日 completes it.
    const date = dayjs(target.value, format, language(), true);
    setTyped({ for: value, text: target.value });
    if (date.isValid()) onType(date);
  };
  return (
    <Input
      value={typed?.for === value ? typed.text : formatted}
      placeholder={placeholder}
      aria-label={placeholder}
      onChange={type}
      onKeyDown={(event) => isEnter(event) && onEnter()}
    />
  );
}

function Picker(props: DatePickerProps & LangProps) {
  const { defaultValue = LOADED, showTime, onChange, onOpenChange, getLangKey } = props;
  // The initializer runs once, so a later `defaultValue` has no effect. Only null gives an empty
  // field, since undefined has already become `LOADED`.
  const [value, setValue] = useState(() => (defaultValue === null ? null : dayjs(defaultValue)));
  const [open, setOpen] = useState(false);
  // The element exists only after mounting, so `Floating` gets a promise of it that `attach`
  // fulfils.
  const [field] = useState(() => new PromiseClass<HTMLElement>());

  const bounds = { min: boundOf(props.minDate), max: boundOf(props.maxDate) };
  // Compares whole days. The day of a bound can thus be chosen, and `settle` corrects the time if
  // it lies outside.
  const disabledDate = props.disabledDate ?? ((day: Dayjs) => !isBetweenDay(day, bounds));
  const disabledTime =
    props.disabledDateTime ?? ((current: Dayjs | null) => disabledTimeOf(current, bounds));
  const format = getLangKey(showTime ? 'dateTimeFormat' : 'dateFormat') ?? '';
  const placeholder = String(props.getLangProps('placeholder', 'inputPlaceholder') ?? '');
  // `true` becomes an empty object, while false and null become undefined, so `time` alone tells
  // whether to show the time of day.
  const time = showTime === true ? {} : showTime || undefined;

  const show = (next: boolean) => {
    // Keeps `onOpenChange` to real changes: a click on the field while it is open reports nothing.
    if (next === open) return;
    setOpen(next);
    onOpenChange?.(next);
  };
  // `done` is false for typed dates and while the time can be picked, so the calendar stays open
  // for more. With 9:30 on the 4th as the earliest moment, 8:00 on that day is reported and stored
  // as 9:30.
  const settle = (next: Dayjs, done: boolean) => {
    const inside = pullInside(next, bounds);
    onChange?.(inside);
    setValue(inside);
    if (done) show(false);
  };

  const region = useOutside(open, () => show(false));
  // The effect below depends on `hide`. A new function on each render would make it let go of Esc
  // and take it again every time.
  const hide = useStable(() => show(false));
  useEffect(() => {
    // React calls the returned function when the picker closes or leaves the page, which ends the
    // hold on Esc.
    if (open) return holdEsc(hide, 'DatePicker');
  }, [open, hide]);

  // Kept in state so that the ref stays the same function; with a new one on each render, React
  // would detach and attach the element again. What `region.add` returns serves as its cleanup.
  const [attach] = useState(() => (element: HTMLDivElement) => {
    field.resolve(element);
    return region.add(element);
  });

  return (
    <RegionContext value={region}>
      <div ref={attach} className={prefixDatePicker}>
        <Input
          readOnly
          value={value?.locale(language()).format(format) ?? ''}
          placeholder={placeholder}
          aria-haspopup="dialog"
          aria-expanded={open}
          onClick={() => show(true)}
          onKeyDown={(event) => {
            // Other keys, Tab among them, keep their usual effect.
            if (!OPENING_KEYS.includes(event.key)) return;
            event.preventDefault();
            show(true);
          }}
        />
        <Floating
          visible={open}
          className={`${prefixDatePicker}-picker`}
          parentDom={field.promise}
          takesFocus="[tabindex='0']"
        >
          <div
            className={`${prefixDatePicker}-calendar`}
            role="dialog"
            aria-label={getLangKey('dateSelect')}
            onKeyDown={keepTabInside}
          >
            <DateField
              value={value}
              format={format}
              placeholder={placeholder}
              onType={(typed) => disabledDate(typed) || settle(typed, false)}
              onEnter={hide}
            />
            <div className={classNames(time && `${prefixDatePicker}-panel`, time?.className)}>
              <Calendar
                value={value}
                onSelect={settle}
                disabledDate={disabledDate}
                disabledTime={disabledTime}
                showTime={time}
              />
            </div>
            <div className={`${prefixDatePicker}-foot`}>
              <Button
                size="small"
                disabled={disabledDate(dayjs())}
                onClick={() => settle(dayjs(), !time)}
              >
                {getLangKey(time ? 'now' : 'today')}
              </Button>
              {time && (
                <Button size="small" type="primary" onClick={hide}>
                  {getLangKey('ok')}
                </Button>
              )}
            </div>
          </div>
        </Floating>
      </div>
    </RegionContext>
  );
}

const LangPicker = langMix(table)<DatePickerProps>(Picker);

/** A field that opens a calendar and keeps its value between two moments. */
export function DatePicker(props: DatePickerProps) {
  // The initializer runs once, while this component renders, and so before `LangPicker` reads the
  // texts. An effect would come too late for the first drawing.
  useState(followPageLanguage);
  return <LangPicker {...props} />;
}
// Makes the calendar available on its own, without the field and its bounds.
DatePicker.Calendar = Calendar;

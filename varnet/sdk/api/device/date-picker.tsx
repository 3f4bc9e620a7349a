/*
 * Asks the user for a day, or for a day and a time, and answers with it as text and as
 * milliseconds. The handler turns the app's options into one mutable choice object, and the
 * dialog's body writes each pick into that object. The button callback, which alone settles the
 * promise, reads the object at the moment of the click. So the body and the callback have to hold
 * the same object for as long as the dialog stands.
 */
import { DatePicker, Switch } from 'component-kit';
import dayjs, { type Dayjs } from 'dayjs';
import { useState } from 'react';
import { getText } from '../../../shared/lang';
import { list, record, text } from '../../../shared/values/read';
import type { Handler } from '../types';
import { openDialog } from './dialogs';
import { wordsOf } from './words';

const DAY = 'YYYY-MM-DD';
const MINUTE = 'YYYY-MM-DD HH:mm';
/**
 * Has to be caught before momentOf, which would read it as one millisecond before 1970.
 */
const NOW = '-1';

/** A time in milliseconds, also as text, or any other text that reads as a date. */
const momentOf = (value: unknown): Dayjs => {
  const given = text(value) ?? '';
  // Digits are taken as milliseconds, so '2027' is about two seconds after the start of 1970 and
  // not a year. '2027-03-04' isn't a number and goes to dayjs as text.
  return dayjs(given !== '' && Number.isFinite(Number(given)) ? Number(given) : given);
};

const boundOf = (value: unknown, format: string): string | undefined =>
  text(value) ? momentOf(value).format(format) : undefined;

interface Choice {
  date: Dayjs;
  hasTime: boolean;
}

interface BodyProps {
  choice: Choice;
  offersTime: boolean;
  minDate?: string;
  maxDate?: string;
}

function Body({ choice, offersTime, minDate, maxDate }: BodyProps) {
  // This state only redraws, while the button callback reads choice.hasTime. It is also the
  // picker's key: a change mounts a new picker, which starts from choice.date and so keeps the day
  // already picked.
  const [hasTime, setTime] = useState(false);
  const title = getText('h5app.withTime', '开启、时分');
  return (
    <>
      {offersTime && (
        <div className="sdk-date-time">
          {title}
          <Switch
            aria-label={title}
            checked={hasTime}
            onChange={(isOn) => {
              choice.hasTime = isOn;
              setTime(isOn);
            }}
          />
        </div>
      )}
      <DatePicker
        key={String(hasTime)}
        defaultValue={choice.date.valueOf()}
        minDate={minDate}
        maxDate={maxDate}
        showTime={hasTime ? { showSecond: false } : null}
        lang={{ dateTimeFormat: MINUTE, dateFormat: DAY }}
        onChange={(date) => {
          choice.date = date;
        }}
      />
    </>
  );
}

export const datePicker: Handler = (data) => {
  const {
    title,
    showSwitch,
    buttonLabels,
    minDate,
    maxDate,
    activeDate = NOW,
    type,
  } = record(data);
  const offersTime = showSwitch === true || showSwitch === 'true';
  const precision = offersTime ? MINUTE : DAY;
  const given = text(activeDate) === NOW ? dayjs() : momentOf(activeDate);
  // An activeDate that can't be read falls back to now.
  const choice: Choice = {
    date: (given.isValid() ? given : dayjs()).startOf('second'),
    hasTime: false,
  };
  // Apps may write 'yyyy-MM-dd hh:mm', which becomes 'YYYY-MM-DD HH:mm' for dayjs. M and m stay,
  // since their case tells months from minutes.
  const format = (text(type) || 'yyyy-MM-dd hh:mm').replace(/[ydh]/g, (one) => one.toUpperCase());
  const labels = list(buttonLabels).flatMap((label) => wordsOf(label) || []);
  const standard = [getText('button.yes', '确定'), getText('button.remove', '移除')];

  return new Promise((resolve) => {
    openDialog({
      className: 'sdk-dialog',
      title: wordsOf(title),
      content: (
        <Body
          choice={choice}
          offersTime={offersTime}
          minDate={boundOf(minDate, precision)}
          maxDate={boundOf(maxDate, precision)}
        />
      ),
      btn: (labels.length > 0 ? labels : standard).map((txt) => ({ txt })),
      // No key is left out here, unlike in alert and confirm: each one answers with the date, and
      // buttonIndex alone tells them apart.
      onClickKey: (key) => {
        // Cut once for both answers, so that fmt and timeStamp name the same moment: 15:16:17
        // becomes 15:16 with the switch on and 00:00 without.
        const date = choice.date.startOf(choice.hasTime ? 'minute' : 'day');
        resolve({
          buttonIndex: key,
          switchValue: String(choice.hasTime),
          timeStamp: String(date.valueOf()),
          fmt: date.format(format),
        });
        return true;
      },
    });
  });
};

// @vitest-environment jsdom
import dayjs, { type Dayjs } from 'dayjs';
import { expect, it, vi } from 'vitest';
import { click, draw } from '../../../../test/draw';
import { DatePicker } from './index';

const at = (time: string) => dayjs(`2024-03-${time}`);
/**
 * Matches the read-only field alone, a direct child of the picker. The field for typing lies
 * deeper, within the dialog.
 */
const field = () => document.querySelector<HTMLInputElement>('.kv-datePicker > input');
const day = (title: string) => click(`.kv-calendar-cell[title="${title}"]`);

it('shows its value, with the time of day when asked', () => {
  const { redraw } = draw(<DatePicker defaultValue={at('05 10:30:15')} />);
  expect(field()?.value).toBe('2024年3月5日');
  // The picker stays mounted, so the new default is ignored: the value is still the 5th, now
  // written in the longer format.
  redraw(<DatePicker defaultValue={at('09')} showTime />);
  expect(field()?.value).toBe('2024年3月5日 10时30分15秒');
  // Another key mounts a new picker, which does read its `defaultValue`.
  redraw(<DatePicker key="other" defaultValue={null} placeholder="何时" />);
  expect([field()?.value, field()?.placeholder]).toEqual(['', '何时']);
});

it('takes the day that is clicked, keeps it between the bounds, and closes', async () => {
  const onChange = vi.fn<(value: Dayjs) => void>();
  const onOpenChange = vi.fn();
  draw(
    <DatePicker
      defaultValue={at('06 08:00')}
      minDate={at('05 10:30:15')}
      onChange={onChange}
      onOpenChange={onOpenChange}
    />,
  );
  await click('.kv-datePicker > input');
  // The 4th lies before the earliest day, so the click changes nothing and leaves the calendar
  // open.
  await day('2024-03-04');
  expect(onChange).not.toHaveBeenCalled();
  await day('2024-03-05');
  // The day can be chosen although its bound is at 10:30:15; an earlier time on it is pulled up to
  // that moment.
  expect(onChange.mock.calls[0]?.[0].format('D HH:mm:ss')).toBe('5 10:30:15');
  expect(field()?.value).toBe('2024年3月5日');
  // Without `showTime` a click on a day is final and closes the calendar, so there is one report
  // of each kind.
  expect(onOpenChange.mock.calls).toEqual([[true], [false]]);
});

it('leads back to the only month that has days to choose', async () => {
  const onChange = vi.fn<(value: Dayjs) => void>();
  const bounds = { minDate: at('05'), maxDate: at('20') };
  // The value starts in March 2025, a year past the bounds, so the way back leads through the
  // pages of years and months.
  draw(<DatePicker defaultValue={at('06').add(1, 'year')} {...bounds} onChange={onChange} />);
  await click('.kv-datePicker > input');
  await click('.kv-calendar-year-btn');
  await click('.kv-calendar-cell[title="2024"]');
  // March must stay open to clicks although its first and its last day are both ruled out.
  await click('.kv-calendar-cell[title="2024-03"]');
  await day('2024-03-21');
  await day('2024-03-20');
  // The clicks on the year and the month only turned the page, and the 21st is past the bound, so
  // the 20th is the one value reported.
  expect(onChange.mock.calls.map(([value]) => value.format('M-D'))).toEqual(['3-20']);
});

it('gives the page’s dates Chinese names and weeks that begin on Sunday', () => {
  expect(at('03').format('dddd ddd dd MMMM MMM')).toBe('星期日 周日 日 三月 3月');
  // 5 March 2024 is a Tuesday. Its week begins on Sunday the 3rd; with weeks from Monday this
  // would be 4.
  expect(at('05').startOf('week').format('D')).toBe('3');
});

// The pickers share one table of texts, which keeps the new format. That is why this test stands
// after those that expect the Chinese one.
it('takes over formats that another picker was given', () => {
  draw([
    <DatePicker key="1" lang={{ dateFormat: 'YYYY-MM-DD' }} />,
    <DatePicker key="2" defaultValue={at('05')} />,
  ]);
  const fields = document.querySelectorAll<HTMLInputElement>('.kv-datePicker > input');
  expect(fields[1]?.value).toBe('2024-03-05');
});

/*
 * Shows date pickers with and without a value, between bounds, with the time of day, and inside a
 * dialog.
 */
import type { Specimen } from '../../../../../gallery/entry';
import { Button } from '../button';
import { Modal } from '../modal';
import { DatePicker } from './index';

/**
 * Months count from 0, so this is noon on 5 March 2024, local time.
 */
const NOON = new Date(2024, 2, 5, 12).getTime();
/**
 * The bounds fall within a day: on 4 March the times before 9:30 are closed, on 20 March those
 * after 18:00.
 */
const limits = {
  defaultValue: NOON,
  minDate: new Date(2024, 2, 4, 9, 30),
  maxDate: new Date(2024, 2, 20, 18),
};

export default {
  title: ['日期', 'Dates'],
  Show: ({ words }) => (
    <>
      <DatePicker defaultValue={NOON} />
      <DatePicker defaultValue={null} />
      <DatePicker {...limits} showTime />
      <DatePicker {...limits} showTime={{ showSecond: false }} />
      <Button
        onClick={() =>
          Modal.show({
            title: words('提醒时间', 'Remind me at'),
            content: <DatePicker defaultValue={NOON} showTime />,
          })
        }
      >
        {words('在对话框中', 'In a dialog')}
      </Button>
    </>
  ),
} satisfies Specimen;

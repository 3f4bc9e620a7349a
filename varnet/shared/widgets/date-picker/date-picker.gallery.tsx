/*
 * Shows the date picker in four settings: a plain field that can be cleared, date with time, time
 * alone, and a field inside a dialog. The dialog case puts two floating layers on the page
 * together.
 */
import { Button, Modal } from 'component-kit';
import dayjs from 'dayjs';
import type { Specimen } from '../../../../gallery/entry';
import { DatePickerInput } from './index';

/**
 * Compared by whole days, so today can still be chosen.
 */
const isPast = (day: dayjs.Dayjs) => day.isBefore(dayjs(), 'day');

export default {
  title: ['日期与时间', 'Date and time'],
  Show: ({ words }) => (
    <div className="row">
      <DatePickerInput showClearBtn />
      <DatePickerInput
        defaultValue={dayjs('2024-05-15T09:05')}
        format="YYYY-MM-DD HH:mm"
        selectType={1}
        showTime
        showToday
        disabledDate={isPast}
      />
      <DatePickerInput
        selectType={3}
        showTime
        format="HH:mm"
        align="right"
        placeholder="HH:mm"
        disabledTime={() => ({ disabledHours: [0, 1, 2, 3, 4, 5] })}
      />
      <Button
        onClick={() =>
          Modal.show({
            title: words('设置提醒', 'Remind me'),
            content: <DatePickerInput />,
          })
        }
      >
        {words('在对话框中', 'In a dialog')}
      </Button>
    </div>
  ),
} satisfies Specimen;

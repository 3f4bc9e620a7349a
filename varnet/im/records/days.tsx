import dayjs, { type Dayjs } from 'dayjs';
import { observer } from 'mobx-react';
import { useRef } from 'react';
import { getText } from '../../shared/lang';
import { type DatePickerHandle, DatePickerInput } from '../../shared/widgets/date-picker';
import { store } from '../store';
import type { RecordSearch } from './search';

interface DayProps {
  placeholder: string;
  /** Answers false if the day can't be chosen. */
  choose(day: Dayjs | null): boolean;
}

const DayField = observer(function DayField({ placeholder, choose }: DayProps) {
  const field = useRef<DatePickerHandle>(null);
  const { dateCount } = store.state.record;
  const counts = new Map(dateCount);
  return (
    <DatePickerInput
      ref={field}
      placeholder={placeholder}
      align="right"
      zIndex="8003"
      showClearBtn
      disabledDate={(day) => day.isAfter(dayjs())}
      // Days without messages are greyed out, as soon as the server has told which they are.
      unimportantDate={(day) => counts.size > 0 && !counts.has(day.format('YYYY-MM-DD'))}
      onChange={(day) => {
        if (!choose(day)) field.current?.onChange(null);
      }}
    />
  );
});

/** From which day on, and up to which, messages are looked for. */
export const Days = ({ search }: { search: RecordSearch }) => (
  <>
    <h4>{getText('records.date', '日期')}</h4>
    <DayField
      placeholder={getText('records.start', '开始时间')}
      choose={(day) => search.setStartTime(day)}
    />
    <DayField
      placeholder={getText('records.finish', '结束时间')}
      choose={(day) => search.setFinishTime(day)}
    />
  </>
);

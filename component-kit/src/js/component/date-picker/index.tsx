import type { Dayjs } from 'dayjs';
import type { ReactNode } from 'react';

export interface DisabledTime {
  disabledHours?: () => number[];
  disabledMinutes?: (hour: number) => number[];
  disabledSeconds?: (hour: number, minute: number) => number[];
}

export interface TimePanelProps {
  showSecond?: boolean;
  className?: string;
}

export type DateInput = number | string | Date | Dayjs;

export interface DatePickerProps {
  defaultValue?: DateInput;
  minDate?: DateInput | null;
  maxDate?: DateInput | null;
  disabledDate?: (day: Dayjs) => boolean;
  disabledDateTime?: (value: Dayjs | null) => DisabledTime;
  showTime?: boolean | TimePanelProps | null;
  placeholder?: string;
  lang?: Record<string, string>;
  onChange?: (value: Dayjs) => void;
  onOpenChange?: (open: boolean) => void;
}

export function DatePicker(_props: DatePickerProps): ReactNode {
  return null;
}

/*
 * Joins a read-only field to a floating calendar. Opening measures the field and places the panel,
 * which is rendered through a portal outside the field. A picked day goes through change and
 * reaches onChange, while the confirm button goes through confirm and reaches onOk. Both update
 * choice, which feeds the panel, and value, which feeds the field.
 */
import { classNames } from 'component-kit/class-names';
import dayjs, { type Dayjs } from 'dayjs';
import { type CSSProperties, type Ref, useImperativeHandle, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { getText } from '../../lang';
import { SvgIcon } from '../svg-icon';
import { partsOf, placePanel } from './calendar';
import { DatePickerPanel, type DatePickerPanelProps } from './panel';

export { getDateInfo } from './calendar';
export { DatePickerPanel, type DatePickerPanelProps } from './panel';
export { TimePickerPanel } from './time-panel';

export interface DatePickerHandle {
  /** Chooses a moment as if the user had; null clears the field. */
  onChange(value: Dayjs | null): void;
}

interface DatePickerInputProps
  extends Pick<
    DatePickerPanelProps,
    | 'selectType'
    | 'showToday'
    | 'showTime'
    | 'disabledDate'
    | 'unimportantDate'
    | 'disabledTime'
    | 'datePickerBoxCls'
  > {
  /**
   * Shown in the field while nothing has been chosen, and the day on which the panel starts.
   */
  defaultValue?: Dayjs | null;
  format?: string;
  placeholder?: string;
  showClearBtn?: boolean;
  zIndex?: CSSProperties['zIndex'];
  /** Which edges of field and panel stand in line. */
  align?: 'left' | 'right';
  /**
   * The text is value in the field's format, and is undefined when value is null.
   */
  onChange?(value: Dayjs | null, text?: string): void;
  onOk?(value: Dayjs): void;
  ref?: Ref<DatePickerHandle>;
}

/** A field that shows a moment and opens a calendar to choose another. */
export function DatePickerInput(props: DatePickerInputProps) {
  const {
    defaultValue = null,
    format = 'YYYY-MM-DD',
    placeholder = getText('datePicker.placeholder', 'select date'),
    selectType = 2,
    showTime = false,
    showClearBtn = false,
    zIndex,
    align,
    onChange,
    onOk,
    ref,
    ...panel
  } = props;
  const box = useRef<HTMLDivElement>(null);
  // Kept from the first render, so that a default built anew by the parent, or the passing of
  // time, does not move the starting day.
  const [first] = useState(() => defaultValue ?? dayjs());
  // Unlike value this is never null, because partsOf needs a moment to give the panel its day and
  // time.
  const [choice, setChoice] = useState(first);
  const [value, setValue] = useState<Dayjs | null>(null);
  const [visible, setVisible] = useState(false);
  // Undefined until the first opening, so the panel is not mounted before then. Afterwards it
  // stays mounted and is hidden through visible.
  const [place, setPlace] = useState<{ top: number; left: number }>();
  const shown = value ?? defaultValue;

  const open = () => {
    if (!box.current) return;
    // These sizes leave out the scroll bars and count from the same corner as the rectangle of the
    // field, so placePanel can compare them directly.
    const { clientWidth: width, clientHeight: height } = document.documentElement;
    setPlace(placePanel(box.current.getBoundingClientRect(), { width, height }, align));
    setVisible(true);
  };
  // Clearing sends the panel back to the present moment, as there is no chosen one to show.
  const change = (next: Dayjs | null) => {
    setChoice(next ?? dayjs());
    setValue(next);
    onChange?.(next, next?.format(format));
  };
  // Reports through onOk and leaves onChange alone.
  const confirm = (next: Dayjs = first) => {
    setChoice(next);
    setValue(next);
    setVisible(false);
    onOk?.(next);
  };
  useImperativeHandle(ref, () => ({ onChange: change }));
  return (
    <>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the field inside hears the keys */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: as above */}
      <div
        ref={box}
        className={classNames('panel-datepicker-input-box', visible && 'focused')}
        onClick={open}
      >
        <input
          readOnly
          value={shown?.format(format) ?? ''}
          placeholder={placeholder}
          role="combobox"
          aria-haspopup="dialog"
          aria-expanded={visible}
          onKeyDown={(event) => {
            if (!['Enter', ' ', 'ArrowDown'].includes(event.key)) return;
            // Space and the down arrow would otherwise scroll the page.
            event.preventDefault();
            open();
          }}
        />
        {showClearBtn && value && (
          <SvgIcon
            type="iconquxiao"
            title={getText('datePicker.clear', '清除')}
            onClick={(event) => {
              // The icon lies inside the box, whose own click handler would open the panel.
              event.stopPropagation();
              change(null);
            }}
          />
        )}
        <SvgIcon type="icn_calendar" />
      </div>
      {place &&
        createPortal(
          <DatePickerPanel
            {...panel}
            {...partsOf(choice)}
            selectType={selectType}
            showTime={showTime}
            visible={visible}
            style={{ ...place, zIndex }}
            onChange={(next) => {
              // With a time still to choose the panel stays open until it is confirmed; without
              // one, picking a day ends the choice.
              change(next);
              setVisible(showTime);
            }}
            onOk={confirm}
            onBlur={() => setVisible(false)}
          />,
          document.getElementById('modal-root') ?? document.body,
        )}
    </>
  );
}

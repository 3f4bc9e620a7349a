import { text } from '../../../../shared/values/read';
import { type FieldProps, TwoLines } from './field';
import { TextRow } from './text-row';

/** The number, or an empty text: a number input shows nothing for others, and logs a warning. */
const asNumber = (value = ''): string =>
  value.trim() !== '' && Number.isFinite(Number(value)) ? value.trim() : '';

export const AppCardNumber = (props: FieldProps) => (
  <TextRow
    {...props}
    shown={asNumber(text(props.main.input.text))}
    control={(control) => (
      <input
        {...control}
        type="number"
        step="any"
        // Scrolling the messages with the pointer over the field would change the number.
        onWheel={({ currentTarget }) => currentTarget.blur()}
      />
    )}
    plain={(value) => (
      <div className="card-value">
        <TwoLines>{value}</TwoLines>
      </div>
    )}
  />
);

import { text } from '../../../../shared/values/read';
import { type FieldProps, TwoLines } from './field';
import { TextRow } from './text-row';

/** A control for numbers shows nothing else, and says so in the console. */
const asNumber = (value = ''): string =>
  value.trim() !== '' && Number.isFinite(Number(value)) ? value.trim() : '';

/** A number. */
export const AppCardNumber = (props: FieldProps) => (
  <TextRow
    {...props}
    shown={asNumber(text(props.main.input.text))}
    control={(control) => (
      <input
        {...control}
        type="number"
        step="any"
        // Who scrolls the messages with the pointer over it would change the number.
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

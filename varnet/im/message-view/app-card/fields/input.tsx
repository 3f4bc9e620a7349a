/*
 * Draws a text field of one line by handing `TextRow` both an input and a plain form of the value.
 * A missing or zero limit becomes 50.
 */
import { number } from '../../../../shared/values/read';
import { type FieldProps, TwoLines } from './field';
import { TextRow } from './text-row';

const MOST_LETTERS = 50;

/** One line of text. */
export const AppCardInput = (props: FieldProps) => (
  <TextRow
    {...props}
    limit={number(props.main.input.limit) || MOST_LETTERS}
    control={(control) => <input {...control} autoComplete="off" />}
    plain={(value) => (
      <div className="card-value">
        <TwoLines>{value}</TwoLines>
      </div>
    )}
  />
);

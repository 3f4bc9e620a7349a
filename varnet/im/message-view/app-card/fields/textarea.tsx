/*
 * Sets up TextRow for several lines, with a limit that the card may choose.
 */
import { number } from '../../../../shared/values/read';
import type { FieldProps } from './field';
import { TextRow } from './text-row';

/**
 * Applies where the card's limit reads as 0, too.
 */
const MOST_LETTERS = 200;

/** Several lines of text. */
export const AppCardTextarea = (props: FieldProps) => (
  <TextRow
    {...props}
    isColumn
    limit={number(props.main.input.limit) || MOST_LETTERS}
    control={(control) => <textarea {...control} />}
    plain={(value) => value && <p className="card-value card-long-text">{value}</p>}
  />
);

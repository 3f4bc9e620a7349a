/*
 * Draws a single option, checked by its own input.radio. A click doesn't go through enter, which
 * sets values of this field: it gives update a function over the whole list of fields, since
 * choosing one option concerns the others of its group.
 */
import { text } from '../../../../shared/values/read';
import { Radio } from '../../../../shared/widgets/radio';
import { isOn } from '../card-fields';
import { withChosen } from '../choosing';
import { type FieldProps, FieldRow, TwoLines } from './field';

/** One of the options of a group. */
export function AppCardRadio(props: FieldProps) {
  const { main, disabled, update, cardId } = props;
  const { group, name, radio } = main.input;
  return (
    <FieldRow {...props} hasLine={false} isRequired={false}>
      <div className="card-value">
        <Radio
          // Other cards may have a group of that name.
          name={`${cardId} ${text(group)}`}
          checked={isOn(radio)}
          disabled={disabled}
          onChange={() => update((fields) => withChosen(fields, main.key))}
        >
          <TwoLines>{text(name)}</TwoLines>
        </Radio>
      </div>
    </FieldRow>
  );
}

/*
 * Draws a checkbox field whose state lives in the card: a tick goes up through `enter` and comes
 * back in `main`. The row shows no star, even where the app sets `must`.
 */
import { text } from '../../../../shared/values/read';
import { AppCheckbox } from '../../../../shared/widgets/app-checkbox';
import { isOn } from '../card-fields';
import { type FieldProps, FieldRow, TwoLines } from './field';

export const AppCardCheckbox = (props: FieldProps) => (
  <FieldRow {...props} hasLine={false} isRequired={false}>
    <div className="card-value">
      <AppCheckbox
        checked={isOn(props.main.input.checkbox)}
        disabled={props.disabled}
        onChange={(checkbox) => props.enter({ checkbox })}
      >
        <TwoLines>{text(props.main.input.name)}</TwoLines>
      </AppCheckbox>
    </div>
  </FieldRow>
);

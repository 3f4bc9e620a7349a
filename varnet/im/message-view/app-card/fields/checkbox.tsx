import { AppCheckbox } from '../../../../shared/app-checkbox';
import { text } from '../../../../shared/read';
import { isOn } from '../card-fields';
import { type FieldProps, FieldRow, TwoLines } from './field';

/** Something to tick. */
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

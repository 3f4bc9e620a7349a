/*
 * Draws a field with a fixed list of options as a select box, or as plain text when it is
 * disabled. The box works with positions in the list, while the card holds the option's key, so
 * the key is looked up on the way in and on the way out.
 */
import { useId } from 'react';
import { getText } from '../../../../shared/lang';
import { list, record, text } from '../../../../shared/values/read';
import { SelectBox } from '../select-box';
import { type FieldProps, FieldRow, TwoLines, useFocusOnFailure } from './field';

/** No user looks through more. */
const MOST_OPTIONS = 500;

/** A choice among a few. */
export function AppCardCombox(props: FieldProps) {
  const { main, disabled, failed, enter } = props;
  const { list: given, combox, hint } = main.input;
  const id = useId();
  const control = useFocusOnFailure<HTMLButtonElement>(failed);
  const options = list(given).slice(0, MOST_OPTIONS).map(record);
  // The comparison is strict, so key 1 doesn't match '1'. Without the check for undefined, an
  // option that has no key would count as chosen while the field is still empty.
  const chosen = options.findIndex(({ key }) => key !== undefined && key === combox);
  const shown = chosen < 0 ? text(hint) : (text(options[chosen]?.val) ?? '');
  return (
    <FieldRow {...props} labelFor={id} hasLine={!disabled}>
      <div className="card-value">
        {disabled ? (
          <TwoLines>{shown}</TwoLines>
        ) : (
          <SelectBox
            ref={control}
            id={id}
            defaultValue={shown}
            placeholder={getText('messageApp.title1', '请选择')}
            value={String(chosen)}
            options={options.map(({ val }, index) => ({
              value: String(index),
              label: text(val)?.slice(0, 200) ?? '',
            }))}
            // The app gets the key as it wrote it, which may be a number.
            onChange={(index) => enter({ combox: options[Number(index)]?.key })}
          />
        )}
      </div>
    </FieldRow>
  );
}

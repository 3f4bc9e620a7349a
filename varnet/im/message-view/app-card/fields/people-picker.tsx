/*
 * Shows how many people, departments and groups a card field holds, and lets the user change them
 * in a picker. The button hands openPicker a dialog that first loads its starting list through
 * preselected, then turns the confirmed entries into the field's new value with toInput and passes
 * it to enter. The summary is worked out from the field itself, so it changes once the parent
 * passes a changed field down.
 */
import type { ShowDom } from 'component-kit';
import { useEffect, useState } from 'react';
import { useLatest } from '../../../../shared/answers/latest';
import { getText } from '../../../../shared/lang';
import { listed } from '../../../../shared/lang/punctuation';
import { text } from '../../../../shared/values/read';
import { openPicker, PickerFrame } from '../../../pickers/frame';
import type { CardField } from '../card-fields';
import { type FieldProps, FieldRow, TwoLines } from './field';
import { chosenIn, mostOf, preselected, scopeOf, toInput } from './people';

type Selection = Awaited<ReturnType<typeof preselected>>;

interface DialogProps {
  field: CardField;
  layer: ShowDom;
  enter: FieldProps['enter'];
}

/** Where people, departments and groups are chosen. */
function PeoplePickerDialog({ field, layer, enter }: DialogProps) {
  const latest = useLatest();
  const [selectedList, setSelected] = useState<Selection>();
  useEffect(() => {
    void latest.use(preselected(field), setSelected);
  }, [field, latest]);
  // preselected is asynchronous, and a field with accounts costs one request for each of them.
  // Until it answers, the frame stays away, because an empty starting list would look as if nobody
  // had been chosen.
  if (!selectedList) return null;
  const max = mostOf(field);
  const close = () => layer.remove();
  return (
    <PickerFrame
      {...scopeOf(field)}
      layer={layer}
      max={max}
      selectedList={selectedList}
      name="PeoplePicker"
      title={text(field.main.name)}
      onExceedMax={getText('messageApp.max4', '最多选取{text}人', { text: max })}
      zIndex="7000"
      onClose={close}
      onClickBtn={({ key }, entries) => {
        // Any other key closes the picker and leaves the field as it was.
        if (key === 'ok') enter(toInput(field, entries));
        close();
      }}
    />
  );
}

/**
 * The order here is the order in the summary. Accounts and users share a wording but are counted
 * apart, so 2 accounts and 1 user give two member counts, not one of 3.
 */
const COUNTED = [
  ['account', 'member', '$0个成员'],
  ['user', 'member', '$0个成员'],
  ['dept', 'dept', '$0个部门'],
  ['group', 'group', '$0个群'],
] as const;

function summaryOf(field: CardField): string {
  const chosen = chosenIn(field);
  const counts = COUNTED.filter(([kind]) => chosen[kind].length > 0).map(([kind, key, fallback]) =>
    getText(`messageApp.${key}`, fallback, [chosen[kind].length]),
  );
  // An empty text lets the row show '-' when it is disabled, and nothing beside the button
  // otherwise.
  if (counts.length === 0) return '';
  return getText('messageApp.selected', '已选') + listed(counts);
}

/** People, departments and groups. */
export function PeoplePickerField(props: FieldProps) {
  const { main, disabled, enter } = props;
  const open = () =>
    openPicker((layer) => <PeoplePickerDialog field={main} layer={layer} enter={enter} />);
  return (
    <FieldRow {...props} isRequired={false} hasLine={!disabled}>
      <div className="card-value">
        <TwoLines>{summaryOf(main) || (disabled ? '-' : '')}</TwoLines>
      </div>
      {!disabled && (
        <button type="button" className="panel-link-default" onClick={open}>
          {getText('messageApp.select', '选择')}
        </button>
      )}
    </FieldRow>
  );
}

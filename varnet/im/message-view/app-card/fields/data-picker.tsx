import { Modal } from 'component-kit';
import { omit } from 'lodash-es';
import { useState } from 'react';
import { getText } from '../../../../shared/lang';
import { list, number, type Rec, record, text } from '../../../../shared/values/read';
import { isSingle, withOption } from '../choosing';
import { keptTip } from '../kept-tip';
import { DataOptionList } from './data-options';
import { type FieldProps, FieldRow, TwoLines, useFocusOnFailure } from './field';

const OK = '1';

/** Options have no id: two are the same when they say the same. */
const markOf = (option: unknown): string => JSON.stringify(omit(record(option), 'checked'));

interface DialogProps {
  main: FieldProps['main'];
  /** What is chosen now. */
  value: readonly Rec[];
  onClose(): void;
  /** Takes the one option of a field that allows no more. */
  choose(option: Rec): void;
  take(options: readonly Rec[]): void;
}

/** The choices are the dialog's own until they are confirmed. */
function DataDialog({ main, value, onClose, choose, take }: DialogProps) {
  const { src, data, limit } = main.input;
  const [working, setWorking] = useState(value);
  const isMultiple = !isSingle(main);
  const marks = new Set(working.map(markOf));

  function toggle(option: Rec): void {
    const mark = markOf(option);
    if (marks.has(mark)) setWorking(working.filter((one) => markOf(one) !== mark));
    else if (working.length < number(limit)) setWorking([...working, option]);
    else {
      // The box has ticked itself; the next drawing clears it.
      setWorking([...working]);
      const most = getText('messageApp.max1', '最多可选择{text}项', { text: number(limit) });
      keptTip(most);
    }
  }
  return (
    <Modal
      visible
      className="data-options-dialog"
      title={getText('messageApp.title1', '请选择')}
      onClickKey={(key) => {
        if (key === '-2') return;
        if (key === OK && isMultiple) take(working);
        onClose();
      }}
    >
      <DataOptionList
        src={text(src)}
        data={data}
        isMultiple={isMultiple}
        isChosen={(option) => marks.has(markOf(option))}
        // The app gets it as the list has shown it.
        onClick={(option) =>
          isMultiple ? toggle(option) : choose({ ...option, checked: marks.has(markOf(option)) })
        }
      />
    </Modal>
  );
}

/** A choice among records of the app, which may fill other fields. */
export function DataPickerField(props: FieldProps) {
  const { main, disabled, failed, enter, update } = props;
  const [isOpen, setOpen] = useState(false);
  const button = useFocusOnFailure<HTMLButtonElement>(failed);
  const value = list(main.input.datapicker).map(record);
  const shown = isSingle(main) ? value.slice(0, 1) : value;
  return (
    <FieldRow {...props} hasLine={!disabled}>
      <div className="card-value">
        {shown.map((option) => (
          <div key={markOf(option)}>
            <TwoLines>{text(option.text)}</TwoLines>
          </div>
        ))}
      </div>
      {!disabled && (
        <button
          type="button"
          ref={button}
          className={isSingle(main) ? 'kv-button kv-button__small' : 'panel-link-default'}
          onClick={() => setOpen(true)}
        >
          {getText('messageApp.select', '选择')}
        </button>
      )}
      {isOpen && (
        <DataDialog
          main={main}
          value={value}
          onClose={() => setOpen(false)}
          choose={(option) => {
            update((fields) => withOption(fields, main.key, option));
            enter({});
            setOpen(false);
          }}
          take={(options) =>
            enter({ datapicker: options.map((option) => omit(option, 'checked')) })
          }
        />
      )}
    </FieldRow>
  );
}

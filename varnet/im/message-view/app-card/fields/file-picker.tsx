/*
 * Lets the user attach files to a card and keeps the list of them in the card's fields. `add`
 * checks a selection and appends entries without an id; each `FileUploadItem` then uploads its own
 * file and reports the id, which is merged into the entry with the same key. Removing an entry
 * goes through `change` as well.
 */
import { type ChangeEvent, useRef } from 'react';
import { getText } from '../../../../shared/lang';
import { number } from '../../../../shared/values/read';
import { getUuid } from '../../../../shared/values/uuid';
import type { CardFile } from '../card-fields';
import { filesOf, withFiles } from '../card-files';
import { keptTip } from '../kept-tip';
import { type FieldProps, FieldRow, useFocusOnFailure } from './field';
import { FileUploadItem } from './file-upload-item';

const TOO_LARGE = 2_000_000_000;

const entryOf = (file: File): CardFile => ({ key: getUuid(), name: file.name, file });

/** Files, which are uploaded at once. */
export function FilePickerField(props: FieldProps) {
  const { main, disabled, failed, enter, update } = props;
  // A missing or zero limit means one file.
  const most = number(main.input.limit) || 1;
  const files = filesOf(main);
  const chooser = useRef<HTMLInputElement>(null);
  const button = useFocusOnFailure<HTMLButtonElement>(failed);

  // Takes a function instead of a finished list, because uploads end at different times: each
  // change builds on the fields as they are then, not on those of the last drawing, and so doesn't
  // undo another.
  const change = (next: (files: readonly CardFile[]) => readonly CardFile[]) =>
    update((fields) => withFiles(fields, main.key, next));
  const tellMost = () =>
    keptTip(getText('messageApp.max2', '最多可选择{limit}个文件', { limit: most }));
  const choose = () => (files.length >= most ? tellMost() : chooser.current?.click());

  function add({ currentTarget }: ChangeEvent<HTMLInputElement>) {
    const chosen = [...(currentTarget.files ?? [])];
    // The same file can be chosen again.
    currentTarget.value = '';
    // Files that are too large are dropped first and don't count towards the limit. With a limit
    // of 3 and one file listed, choosing three of which one is too large gives 1 + 2 = 3, so two
    // are added and the size tip shows. With two listed it would be 4, and none is added.
    const fitting = chosen.filter(({ size }) => size < TOO_LARGE);
    if (files.length + fitting.length > most) return tellMost();
    if (fitting.length < chosen.length) {
      keptTip(getText('messageApp.max3', '单个文件不能超过2g'));
    }
    change((listed) => [...listed, ...fitting.map(entryOf)]);
  }
  return (
    <FieldRow {...props} hasLine={!disabled}>
      <ul className="card-value">
        {files.map((entry) => (
          <FileUploadItem
            key={entry.key}
            entry={entry}
            disabled={disabled}
            onDone={(uploaded) => {
              // The entry is found by its key, since others may have been added or removed during
              // the upload.
              change((listed) =>
                listed.map((one) => (one.key === entry.key ? { ...one, ...uploaded } : one)),
              );
              enter({});
            }}
            onRemove={() => change((listed) => listed.filter(({ key }) => key !== entry.key))}
          />
        ))}
      </ul>
      {!disabled && (
        <>
          <input ref={chooser} type="file" multiple hidden onChange={add} />
          <button type="button" className="panel-link-default" ref={button} onClick={choose}>
            {getText('messageApp.select', '选择')}
          </button>
        </>
      )}
    </FieldRow>
  );
}

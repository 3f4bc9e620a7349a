/*
 * Draws the column of what is chosen: the count, a button that clears it and a row for each entry.
 * The model gives the entries and the count, says through `isCheckedUp` which of them may go, and
 * does the removing when a button is pressed. No state is kept here, so a change shows once the
 * parent draws the column again.
 */
import { memo } from 'react';
import { Avatar } from './avatar';
import { Checked } from './circle';
import type { PickerModel } from './model';
import { Note, shownName } from './name';
import { word } from './texts';
import type { SelectionEntry } from './types';
import { Windowed } from './windowed';

/**
 * Both the window's reckoning and the style of the entry use this number; if they differed, the
 * rows would drift from their places.
 */
const ENTRY_PX = 52;
const heightOf = () => ENTRY_PX;

interface EntryProps {
  model: PickerModel;
  entry: SelectionEntry;
  canRemove: boolean;
  defAvatar?: string;
}

/**
 * `entriesOf` makes new objects each time, so the comparison below goes by key and not by object.
 * Whatever else should redraw an entry has to be added there.
 */
const Entry = memo(
  function Entry({ model, entry, canRemove, defAvatar }: EntryProps) {
    // An entry can be of somebody whom the tree doesn't hold. It then has no note, while its name
    // still comes from the entry itself.
    const item = model.list.get(entry.key)?.self;
    const kind = entry.path?.[0]?.itemType;
    const name = shownName(entry);
    return (
      <div className="tree-selected-li" style={{ height: ENTRY_PX }} title={entry.email}>
        {!entry.icon && (
          <span className="tree-selected-front">
            <Avatar item={{ ...entry, itemType: kind }} defAvatar={defAvatar} />
          </span>
        )}
        <span className="tree-selected-name" title={entry.name}>
          <span className="one-line">{name}</span>
          {item && <Note small={item.small} itemType={item.itemType} />}
        </span>
        {canRemove && (
          <button
            type="button"
            className="tree-tool"
            title={word('remove')}
            onClick={() => model.hasSelectedItem(entry)}
          >
            <Checked type={-1} />
          </button>
        )}
      </div>
    );
  },
  (before, after) =>
    before.entry.key === after.entry.key &&
    before.canRemove === after.canRemove &&
    before.model === after.model,
);

/** What is chosen. */
export function SelectedList({ model, defAvatar }: Pick<EntryProps, 'model' | 'defAvatar'>) {
  const { list, size } = model.selectedData;
  // `$0` marks the place of the number: "已选择 $0 项" splits into the words before and after it. A
  // text without the mark leaves `after` undefined, which draws nothing.
  const [before, after] = word('chosen').split('$0');
  const canClear = list.some(({ key }) => model.isCheckedUp(key));
  return (
    <div className="tree-box-right">
      <div className="tree-box-right-top">
        <span className="explain" role="status">
          {before}
          <b>{size}</b>
          {after}
        </span>
        <button
          type="button"
          className="operation"
          disabled={!canClear}
          onClick={() => model.onAllClear()}
        >
          {word('clear')}
        </button>
      </div>
      <Windowed
        className="tree-selected-ul"
        rows={list}
        heightOf={heightOf}
        draw={(entry) => (
          <Entry
            key={entry.key}
            canRemove={model.isCheckedUp(entry.key)}
            model={model}
            entry={entry}
            defAvatar={defAvatar}
          />
        )}
      />
    </div>
  );
}

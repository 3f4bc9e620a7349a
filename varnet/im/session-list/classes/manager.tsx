/*
 * Edits a copy of the stored classes in a dialog and writes it back as a whole. Each edit, whether
 * from a row, from dragging or from adding, goes through `change`, which marks the copy as changed
 * and builds the next one. Until then the copy follows the stored classes, and after a failed save
 * it does so again. The `md5` travels with the copy, so that `save` can say which version the
 * edits started from.
 */
import type { ShowDom } from 'component-kit';
import { reaction } from 'mobx';
import { useEffect, useState } from 'react';
import { useRenewed } from '../../../shared/answers/renewal';
import { getText } from '../../../shared/lang';
import { mainState } from '../../../shared/page';
import { ListEditor } from '../../../shared/widgets/dialogs/list-editor';
import { openDialog } from '../../../shared/widgets/dialogs/own-layer';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { type ClassDraft, classActions, convClasses } from './classes';
import { ManagerRow, tellError } from './manager-row';
import { showConvClassNameModal } from './name-dialog';
import { useReorder } from './reorder';
import './classes.css';

/** As the style sheet has it. */
const ROW_HEIGHT = 40;

/** Of the stored classes, and which version of them it is. */
const workingCopy = () => ({
  md5: mainState()?.msgTrain.convGroup.md5 ?? '',
  classes: convClasses().map(
    ({ id, name, ui_name, conversations, isShow, isBuiltin, isUnknow }): ClassDraft => ({
      id,
      name,
      ui_name,
      conversations,
      isShow,
      isBuiltin,
      isUnknow,
    }),
  ),
});

function ManageConvClassModal({ layer }: { layer: ShowDom }) {
  // Version and classes share one state, so they can't come from different moments.
  const [{ md5, classes }, setCopy] = useState(workingCopy);
  const [isChanged, setChanged] = useState(false);
  useRenewed('confs');
  // Follows the stored classes until the user changes something.
  useEffect(() => {
    // With the first change the effect is cleaned up, which ends the reaction: a new version from
    // elsewhere then can't overwrite the user's edits.
    if (isChanged) return;
    return reaction(
      () => mainState()?.msgTrain.convGroup.md5,
      () => setCopy(workingCopy()),
    );
  }, [isChanged]);
  // The class of all conversations comes first, and can't be changed.
  const [all, ...rows] = classes;

  // The first class is set apart and put back in front, so an edit sees only the rows below it,
  // and its places count from there. The updater starts from the latest copy, so two edits before
  // a drawing both count. `md5` stays that of the version copied.
  function change(edit: (rows: ClassDraft[]) => ClassDraft[]): void {
    setChanged(true);
    setCopy((now) => {
      const [first, ...others] = now.classes;
      return { ...now, classes: first ? [first, ...edit(others)] : edit(others) };
    });
  }

  // `to` is the place after the row has been taken out: moving 0 to 2 in a, b, c leaves b, c and
  // gives b, c, a. The slice yields nothing, not an undefined row, if `from` is out of range.
  const { dragged, handle } = useReorder(rows.length, ROW_HEIGHT, (from, to) =>
    change((list) => list.toSpliced(from, 1).toSpliced(to, 0, ...list.slice(from, from + 1))),
  );

  async function save(): Promise<boolean> {
    // Without any actions the result is undefined and counts as a failure too. The edits are then
    // dropped.
    if (await classActions()?.saveConvClsConf(classes, md5)) return true;
    // Maybe another device has changed them: what is stored counts.
    setChanged(false);
    setCopy(workingCopy());
    return false;
  }

  const add = () =>
    showConvClassNameModal({
      list: classes,
      // A new class goes to the top of the rows, right below the class of all conversations.
      addCbk: (added) => change((list) => [added, ...list]),
    });

  // Rows are changed and removed by id and not by place, so an edit whose dialog was open while
  // the order changed still meets its own class.
  return (
    <ListEditor
      layer={layer}
      className="manage-class-modal"
      title={getText('convClass.manage', '管理分组')}
      isChanged={isChanged}
      onAdd={add}
      onSave={save}
    >
      <table className="cls-table">
        <thead>
          <tr>
            <th>{getText('convClass.heads.name', '分组名')}</th>
            <th>{getText('convClass.heads.sessions', '设置会话')}</th>
            <th>{getText('convClass.heads.shown', '显示在首页')}</th>
            <th>{getText('convClass.heads.remove', '删除')}</th>
            <th>{getText('convClass.heads.move', '拖动')}</th>
          </tr>
        </thead>
        <tbody>
          {rows.map((one, place) => (
            <ManagerRow
              key={one.id}
              one={one}
              list={all ? [all, ...rows] : rows}
              isDragged={place === dragged}
              onChange={(fields) =>
                change((list) => list.map((it) => (it.id === one.id ? { ...it, ...fields } : it)))
              }
              onRemove={() => change((list) => list.filter(({ id }) => id !== one.id))}
              handle={
                <ToolButton
                  icon="icon-more"
                  title={getText('convClass.heads.move', '拖动')}
                  {...handle(place)}
                />
              }
            />
          ))}
        </tbody>
      </table>
    </ListEditor>
  );
}

/** Opens the dialog that orders, names, shows and removes the classes, and saves them at once. */
export function showManageConvClassModal(): void {
  // Also true while the page has no state yet, as `convClasses` then answers an empty list.
  if (convClasses().length === 0) {
    tellError(getText('convClass.noData', '数据异常，无法进行会话分组管理。'));
    return;
  }
  openDialog((layer) => <ManageConvClassModal layer={layer} />);
}

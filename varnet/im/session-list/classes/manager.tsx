import { Modal, type ShowDom } from 'component-kit';
import { useState } from 'react';
import { openDialog } from '../../../shared/dialogs/own-layer';
import { getText } from '../../../shared/lang';
import { mainState } from '../../../shared/page';
import { SvgIcon } from '../../../shared/svg-icon';
import { pickers } from '../../pickers';
import { type ClassDraft, classActions, convClasses } from './classes';
import { ManagerRow, tellError } from './manager-row';
import { showConvClassNameModal } from './name-dialog';
import { useReorder } from './reorder';
import './classes.css';

const ADD = '0';
const CANCEL = '1';
const OK = '2';
const MASK = '-2';
/** As the style sheet has it. */
const ROW_HEIGHT = 40;

/** Of the stored classes, and which version of them it is. */
const workingCopy = () => ({
  md5: mainState()?.msgTrain.convGroup.md5 ?? '',
  classes: convClasses().map(
    ({ id, name, ui_name, conversations, isShow, isBuiltin, isUnknow }): ClassDraft => ({
      ...{ id, name, ui_name, conversations, isShow, isBuiltin, isUnknow },
    }),
  ),
});

const DONT_SAVE = '0';
const SAVE = '1';

/** What to do with changes when the dialog is to close; any other way out keeps it open. */
function askToSave(answer: { save(): void; drop(): void }): void {
  openDialog((layer) => (
    <Modal
      visible
      rdom={layer}
      title={getText('convClass.saveTitle', '确认保存')}
      btn={[
        { txt: getText('convClass.dontSave', '不保存') },
        { txt: getText('convClass.save', '保存'), type: 'primary' },
      ]}
      onClickKey={(key) => {
        if (key === DONT_SAVE) answer.drop();
        if (key === SAVE) answer.save();
      }}
    >
      {getText('convClass.saveContent', '检测到有未保存的修改，是否需要保存？')}
    </Modal>
  ));
}

function ManageConvClassModal({ layer }: { layer: ShowDom }) {
  const [{ md5, classes }, setCopy] = useState(workingCopy);
  const [isChanged, setChanged] = useState(false);
  const [isSaving, setSaving] = useState(false);
  // All conversations are no class of the user's: it stays where it is, and as it is.
  const [all, ...rows] = classes;

  function change(edit: (rows: ClassDraft[]) => ClassDraft[]): void {
    setChanged(true);
    setCopy((now) => {
      const [first, ...others] = now.classes;
      return { ...now, classes: first ? [first, ...edit(others)] : edit(others) };
    });
  }

  const { dragged, handle } = useReorder(rows.length, ROW_HEIGHT, (from, to) =>
    change((list) => list.toSpliced(from, 1).toSpliced(to, 0, ...list.slice(from, from + 1))),
  );

  async function save(): Promise<void> {
    setSaving(true);
    if (await classActions()?.saveConvClsConf(classes, md5)) return layer.remove();
    // Maybe another device has changed them: what is stored counts.
    setSaving(false);
    setChanged(false);
    setCopy(workingCopy());
  }

  const add = () =>
    showConvClassNameModal({
      list: classes,
      addCbk: (added) => change((list) => [added, ...list]),
    });

  return (
    <Modal
      visible
      rdom={layer}
      className="manage-class-modal"
      title={getText('convClass.manage', '管理分组')}
      btn={[
        { txt: getText('convClass.add', '添加分组'), className: 'cls-add' },
        { txt: getText('button.no', '取消') },
        {
          txt: getText('button.yes', '确定'),
          type: 'primary',
          loading: isSaving,
          disabled: isSaving || !isChanged,
        },
      ]}
      onClickKey={(key) => {
        if (key === ADD) add();
        if (key === OK) void save();
        if ([ADD, OK, MASK].includes(key)) return false;
        if (isChanged && !isSaving) {
          askToSave({ save: () => void save(), drop: () => layer.remove() });
        }
        return !isChanged || (isSaving && key !== CANCEL);
      }}
    >
      <table className="cls-table">
        <thead>
          <tr>
            <th>{getText('convClass.heads.name', '分组名')}</th>
            {pickers.chooseAny && <th>{getText('convClass.heads.sessions', '设置会话')}</th>}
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
                <button
                  type="button"
                  className="tool"
                  title={getText('convClass.heads.move', '拖动')}
                  {...handle(place)}
                >
                  <SvgIcon type="icon-more" />
                </button>
              }
            />
          ))}
        </tbody>
      </table>
    </Modal>
  );
}

/** Opens the dialog that orders, names, shows and removes the classes, and saves them at once. */
export function showManageConvClassModal(): void {
  if (convClasses().length === 0) {
    tellError(getText('convClass.noData', '数据异常，无法进行会话分组管理。'));
    return;
  }
  openDialog((layer) => <ManageConvClassModal layer={layer} />);
}

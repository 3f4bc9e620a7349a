/*
 * Edits the quick-reply classes in a dialog and hands the whole list over in one go when the user
 * saves. Adding, renaming and removing replace only the local `classes`, so closing without saving
 * stores nothing. `shown` stays as it was on opening, and the save callback gets it beside the
 * result, to know what that was made from. Names are asked for in a second dialog, which answers
 * through its own callback.
 */
import type { ShowDom } from 'component-kit';
import { useState } from 'react';
import { getText } from '../../../shared/lang';
import { confirmDialog } from '../../../shared/widgets/dialogs';
import { ListEditor } from '../../../shared/widgets/dialogs/list-editor';
import { openDialog } from '../../../shared/widgets/dialogs/own-layer';
import { QuickReplyClassNameModal } from './class-name';
import { DEFAULT_CLASS, nameOf, type ReplyClass, replyActions, replyClasses } from './replies';
import { EditableRow } from './row';

interface ManagerRequest {
  /** Saves the classes, which the user has made out of those `shown`. Answers whether that worked. */
  onEnterCbk(classes: readonly ReplyClass[], shown: readonly ReplyClass[]): Promise<boolean>;
}

async function isToRemove(): Promise<boolean> {
  const answer = await confirmDialog({
    title: getText('convClass.removeTitle', '确认删除'),
    content: getText(
      'quickReply.removeClassContent',
      '确定要删除该分组及其分组下的快捷回复数据吗？',
    ),
    btnType: 'danger',
  });
  return answer === 'enter';
}

function Manager({ onEnterCbk, layer }: ManagerRequest & { layer: ShowDom }) {
  // Passed as a function, `replyClasses` is called on the first render only; later renders keep
  // that same array.
  const [shown] = useState(replyClasses);
  const [classes, setClasses] = useState(shown);
  const [isChanged, setChanged] = useState(false);

  // Each edit goes through here, so that the list and `isChanged` move together. The flag isn't
  // reset when an edit is undone by hand.
  const change = (edit: (now: typeof shown) => ReplyClass[]): void => {
    setClasses(edit);
    setChanged(true);
  };
  const add = () =>
    QuickReplyClassNameModal({
      clss: classes,
      // The name arrives later than the render that opened the dialog, so the new class is
      // appended to the list as it is then.
      onEnterCbk: (name) => change((now) => [...now, replyActions().creatQRCls(name)]),
    });
  const rename = ({ classify_id: clsId, classify_name: defVal }: ReplyClass) =>
    QuickReplyClassNameModal({
      title: getText('quickReply.renameClass', '编辑分组名称'),
      clsId,
      defVal,
      clss: classes,
      // Only the name is replaced: the spread keeps the id and the replies, and the other classes
      // stay the same objects.
      onEnterCbk: (classify_name) =>
        change((now) =>
          now.map((one) => (one.classify_id === clsId ? { ...one, classify_name } : one)),
        ),
    });
  async function remove({ classify_id }: ReplyClass): Promise<void> {
    if (!(await isToRemove())) return;
    change((now) => now.filter((one) => one.classify_id !== classify_id));
  }

  return (
    <ListEditor
      layer={layer}
      className="quick-replies"
      title={getText('quickReply.manage', '分组管理')}
      isChanged={isChanged}
      onAdd={add}
      onSave={() => onEnterCbk(classes, shown)}
    >
      <ul className="reply-list is-classes">
        {classes.map((one) => (
          <EditableRow
            key={one.classify_id}
            text={nameOf(one)}
            isFixed={one.classify_id === DEFAULT_CLASS}
            onEdit={() => rename(one)}
            onRemove={() => void remove(one)}
          />
        ))}
      </ul>
    </ListEditor>
  );
}

/** Lets the user add, name and delete classes, and saves them together. */
export const QuickReplyClassManager = (request: ManagerRequest): ShowDom =>
  openDialog((layer) => <Manager {...request} layer={layer} />);

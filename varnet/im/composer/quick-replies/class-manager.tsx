import { Modal, type ShowDom } from 'component-kit';
import { useState } from 'react';
import { confirmDialog } from '../../../shared/dialogs';
import { openDialog } from '../../../shared/dialogs/own-layer';
import { getText } from '../../../shared/lang';
import { QuickReplyClassNameModal } from './class-name';
import { DEFAULT_CLASS, type ReplyClass, replyActions, replyClasses } from './replies';
import { EditableRow } from './row';

interface ManagerRequest {
  /** Answers whether the classes have been saved. */
  onEnterCbk(classes: ReplyClass[]): Promise<boolean>;
}

const ADD = '0';
const OK = '2';
const MASK = '-2';
const DROP = '0';
const SAVE = '1';

/** What becomes of changes when the dialog is to close; any other way out keeps it open. */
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
        if (key === DROP) answer.drop();
        if (key === SAVE) answer.save();
      }}
    >
      {getText('convClass.saveContent', '检测到有未保存的修改，是否需要保存？')}
    </Modal>
  ));
}

async function isToRemove(): Promise<boolean> {
  const answer = await confirmDialog({
    title: getText('convClass.removeTitle', '确认删除'),
    content: getText(
      'quickReply.removeClassContent',
      '确定要删除该分组及其分组下的快捷回复数据吗？',
    ),
  });
  return answer === 'enter';
}

function Manager({ onEnterCbk, layer }: ManagerRequest & { layer: ShowDom }) {
  const [classes, setClasses] = useState<ReplyClass[]>(() => [...replyClasses()]);
  const [isChanged, setChanged] = useState(false);
  const [isSaving, setSaving] = useState(false);

  const change = (edit: (now: ReplyClass[]) => ReplyClass[]): void => {
    setClasses(edit);
    setChanged(true);
  };
  const add = () =>
    QuickReplyClassNameModal({
      clss: classes,
      onEnterCbk: (name) => change((now) => [...now, replyActions().creatQRCls(name)]),
    });
  const rename = ({ classify_id: clsId, classify_name: defVal }: ReplyClass) =>
    QuickReplyClassNameModal({
      ...{ title: getText('quickReply.renameClass', '编辑分组名称'), clsId, defVal, clss: classes },
      onEnterCbk: (classify_name) =>
        change((now) =>
          now.map((one) => (one.classify_id === clsId ? { ...one, classify_name } : one)),
        ),
    });
  async function remove({ classify_id }: ReplyClass): Promise<void> {
    if (!(await isToRemove())) return;
    change((now) => now.filter((one) => one.classify_id !== classify_id));
  }
  async function save(): Promise<void> {
    setSaving(true);
    if (await onEnterCbk(classes)) layer.remove();
    else setSaving(false);
  }

  return (
    <Modal
      visible
      rdom={layer}
      className="quick-replies"
      title={getText('quickReply.manage', '分组管理')}
      btn={[
        { txt: getText('convClass.add', '添加分组'), className: 'cls-add' },
        { txt: getText('button.no', '取消') },
        {
          ...{ txt: getText('button.yes', '确定'), type: 'primary' },
          ...{ loading: isSaving, disabled: !isChanged },
        },
      ]}
      onClickKey={(key) => {
        if (key === ADD) add();
        if (key === OK) void save();
        if ([ADD, OK, MASK].includes(key)) return false;
        if (isChanged) askToSave({ save: () => void save(), drop: () => layer.remove() });
        return !isChanged;
      }}
    >
      <ul className="reply-list is-classes">
        {classes.map((one) => (
          <EditableRow
            key={one.classify_id}
            text={one.classify_name}
            isFixed={one.classify_id === DEFAULT_CLASS}
            onEdit={() => rename(one)}
            onRemove={() => void remove(one)}
          />
        ))}
      </ul>
    </Modal>
  );
}

/** Lets the user add, name and delete classes, and saves them together. */
export const QuickReplyClassManager = (request: ManagerRequest): ShowDom =>
  openDialog((layer) => <Manager {...request} layer={layer} />);

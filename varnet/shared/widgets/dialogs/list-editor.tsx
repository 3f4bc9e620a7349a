import { Modal, type ShowDom } from 'component-kit';
import { type ReactNode, useState } from 'react';
import { getText } from '../../lang';
import { openDialog } from './own-layer';

const ADD = '0';
const CANCEL = '1';
const OK = '2';
const MASK = '-2';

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

interface ListEditorProps {
  layer: ShowDom;
  className: string;
  title: string;
  isChanged: boolean;
  onAdd(): void;
  /** Answers whether everything is saved; then the dialog closes. */
  onSave(): Promise<boolean>;
  children: ReactNode;
}

/** A dialog for a list that is edited piece by piece and saved as a whole. It drops no change unasked. */
export function ListEditor(props: ListEditorProps) {
  const { layer, className, title, isChanged, onAdd, onSave, children } = props;
  const [isSaving, setSaving] = useState(false);
  async function save(): Promise<void> {
    setSaving(true);
    if (await onSave()) layer.remove();
    else setSaving(false);
  }
  return (
    <Modal
      visible
      rdom={layer}
      className={className}
      title={title}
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
        if (key === ADD) onAdd();
        if (key === OK) void save();
        if ([ADD, OK, MASK].includes(key)) return false;
        if (isChanged && !isSaving) {
          askToSave({ save: () => void save(), drop: () => layer.remove() });
        }
        return !isChanged || (isSaving && key !== CANCEL);
      }}
    >
      {children}
    </Modal>
  );
}

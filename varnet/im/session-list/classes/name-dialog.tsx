import { Input, Modal, type ShowDom } from 'component-kit';
import { isEnter } from 'component-kit/use-typed';
import { type KeyboardEvent, useState } from 'react';
import { getText } from '../../../shared/lang';
import { openDialog } from '../../../shared/widgets/dialogs/own-layer';
import { type ClassDraft, classActions, convClasses, nameOf, newClass } from './classes';
import './classes.css';

/**
 * Where the name goes: `clsId` renames a class, `addCbk` gets a new one, and without both a new
 * class is stored.
 */
interface ClassNameRequest {
  clsId?: string;
  clsName?: string;
  renameCbk?(renamed: { clsId: string; clsName: string }): void;
  addCbk?(added: ClassDraft): void;
  /** A conversation for the new class. */
  sesId?: string;
  /** Gets the stored class, or false. */
  addedCbk?(result: unknown): void;
  /** The classes whose names can't be used again; by default the stored ones. */
  list?: readonly ClassDraft[];
}

const LONGEST = 20;
const OK = '1';
const MASK = '-2';

function errorOf(name: string, { clsId, list = convClasses() }: ClassNameRequest): string {
  if (name.length > LONGEST) return getText('convClass.nameTooLong', '分组名称不可以超过20个字');
  const isTaken = list.some((one) => one.id !== clsId && [one.ui_name, nameOf(one)].includes(name));
  return isTaken ? getText('convClass.nameTaken', '分组名不能重复') : '';
}

/** Answers whether the dialog has done its work. */
async function save(name: string, request: ClassNameRequest): Promise<boolean> {
  const { clsId, renameCbk, addCbk, addedCbk, sesId } = request;
  if (clsId) {
    renameCbk?.({ clsId, clsName: name });
    return true;
  }
  if (addCbk) {
    addCbk(newClass(name));
    return true;
  }
  const added = await classActions()?.addConvCls(name, sesId);
  addedCbk?.(added);
  return Boolean(added);
}

function ClassNameModal({ request, layer }: { request: ClassNameRequest; layer: ShowDom }) {
  const [typed, type] = useState(request.clsName ?? '');
  const [isSaving, setSaving] = useState(false);
  const name = typed.trim();
  const error = errorOf(name, request);
  const canSave = !isSaving && name !== '' && !error;

  async function enter(): Promise<void> {
    if (!canSave) return;
    setSaving(true);
    const isDone = await save(name, request).catch(() => false);
    if (isDone) layer.remove();
    else setSaving(false);
  }

  return (
    <Modal
      visible
      rdom={layer}
      title={
        request.clsId
          ? getText('convClass.rename', '修改分组名')
          : getText('convClass.add', '添加分组')
      }
      btn={[
        { txt: getText('button.no', '取消') },
        {
          txt: getText('button.yes', '确定'),
          type: 'primary',
          loading: isSaving,
          disabled: !canSave,
        },
      ]}
      onClickKey={(key) => {
        if (key === OK) void enter();
        return key !== OK && key !== MASK;
      }}
    >
      <label className="cls-name">
        {getText('convClass.name', '分组名称：')}
        <Input
          value={typed}
          placeholder={getText('convClass.nameHint', '请输入分组名称（分组名称限制20个字）')}
          aria-invalid={error !== ''}
          onChange={({ target }) => type(target.value)}
          onKeyDown={(event: KeyboardEvent) => {
            // Of an input method, Enter takes the word and not the name.
            if (!isEnter(event)) return;
            // Else it would also press the button that has the focus once the dialog has gone.
            event.preventDefault();
            void enter();
          }}
        />
      </label>
      <p className="cls-error" role="alert">
        {error}
      </p>
    </Modal>
  );
}

/** Asks for the name of a class, new or not. */
export function showConvClassNameModal(request: ClassNameRequest = {}): void {
  openDialog((layer) => <ClassNameModal request={request} layer={layer} />);
}

/*
 * Lets the user give somebody a private name and a description. The inputs are uncontrolled and
 * report each change, which AliasDialog merges into a ref; saving trims the texts, checks their
 * lengths and awaits the caller's `save`. The dialog is removed only when that answers true, so a
 * refusal or a failed save loses nothing that was typed.
 */
import { Input, Modal, type ShowDom } from 'component-kit';
import { focusAtEnd } from 'component-kit/focus';
import { useId, useRef, useState } from 'react';
import { getText } from '../../../shared/lang';
import type { Alias } from '../../../shared/types';
import { openDialog } from '../../../shared/widgets/dialogs/own-layer';
import { saveByEnter } from '../../../shared/widgets/dialogs/save-by-enter';
import { DIALOG_LAYER } from '../layers';
import { fail } from './fail';

const SAVE = '1';
/**
 * The longest lengths still allowed, after trimming: 20 characters pass for the alias, 21 don't.
 * The texts of the hints and refusals repeat these numbers and have to change with them.
 */
const LONGEST = { alias: 20, description: 500 };

export type AliasField = 'alias' | 'desc';

interface AliasOptions extends Alias {
  /** Of the person. */
  name?: string;
  /** Where the user begins to write. */
  field: AliasField;
}

interface FieldsProps extends AliasOptions {
  /**
   * Gets only the field that changed, so the receiver has to merge it with the rest.
   */
  onChange(typed: Partial<Alias>): void;
}

function Fields({ alias, description, field, onChange }: FieldsProps) {
  // Makes the ids unique on the page, so that each label belongs to its own input.
  const id = useId();
  return (
    <>
      <label htmlFor={`${id}-name`}>{getText('infoCard.alias.name', '备注名称')}</label>
      <Input
        id={`${id}-name`}
        defaultValue={alias}
        ref={field === 'alias' ? focusAtEnd : undefined}
        onChange={({ target }) => onChange({ alias: target.value })}
        onKeyDown={saveByEnter}
      />
      <small>{getText('infoCard.alias.nameHint', '备注仅自己可见（最多20个字符）')}</small>
      <label htmlFor={`${id}-note`}>{getText('infoCard.alias.description', '备注描述')}</label>
      <Input.TextArea
        id={`${id}-note`}
        rows={3}
        defaultValue={description}
        ref={field === 'desc' ? focusAtEnd : undefined}
        onChange={({ target }) => onChange({ description: target.value })}
      />
      <small>
        {getText(
          'infoCard.alias.descriptionHint',
          '更多备注描述：如其地区，工作职责等（最多500个字符）',
        )}
      </small>
    </>
  );
}

/**
 * Gives the message for the first text that is too long, or undefined when both fit. If both are
 * too long, the user hears of the alias first. Empty texts pass.
 */
function refusalOf({ alias, description }: Alias): string | undefined {
  if (alias.length > LONGEST.alias) {
    return getText('infoCard.alias.nameLong', '备注信息最多允许20个字符，请调整后再试。');
  }
  if (description.length <= LONGEST.description) return undefined;
  return getText('infoCard.alias.descriptionLong', '备注描述信息最多允许500个字符，请调整后再试。');
}

const titleFor = (name?: string): string =>
  name
    ? getText('infoCard.alias.title', '为 {text} 设置备注', { text: name })
    : getText('infoCard.alias.titleOnly', '设置备注');

interface Saving {
  /** Answers whether it is stored. Until then the dialog stays, with what was typed. */
  save(typed: Alias): Promise<boolean>;
}

function AliasDialog({ layer, save, ...options }: AliasOptions & Saving & { layer: ShowDom }) {
  const { alias, description, name } = options;
  // A ref and not state, since nothing on the screen depends on the typed text. It starts with the
  // stored values, so a field the user leaves alone is saved unchanged.
  const typed = useRef<Alias>({ alias, description });
  const [isSaving, setSaving] = useState(false);

  async function finish(): Promise<void> {
    const { alias, description } = typed.current;
    const result = { alias: alias.trim(), description: description.trim() };
    const refusal = refusalOf(result);
    // Comes before the saving state is set, so the user can correct the text and save at once.
    if (refusal) return fail(refusal);
    setSaving(true);
    // After a success there is nothing to set back, as the dialog goes with its layer.
    if (await save(result)) layer.remove();
    else setSaving(false);
  }

  return (
    <Modal
      visible
      rdom={layer}
      className="modal-set-alias"
      title={titleFor(name)}
      btn={[
        { txt: getText('button.no', '取消') },
        { txt: getText('button.save', '保存'), type: 'primary', loading: isSaving },
      ]}
      maskClosable={false}
      maskProps={{ style: { zIndex: DIALOG_LAYER } }}
      onClickKey={(key) => {
        // Any other key is left to the dialog's usual handling. For saving, the answer is false,
        // because finish itself removes the layer later; a second press during a save starts
        // nothing.
        if (key !== SAVE) return undefined;
        if (!isSaving) void finish();
        return false;
      }}
    >
      <Fields {...options} onChange={(change) => Object.assign(typed.current, change)} />
    </Modal>
  );
}

/** Asks what the user wants to call somebody. */
export const showAliasDialog = (options: AliasOptions & Saving): ShowDom =>
  openDialog((layer) => <AliasDialog {...options} layer={layer} />);

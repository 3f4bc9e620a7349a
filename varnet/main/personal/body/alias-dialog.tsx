import { Input } from 'component-kit';
import { useId } from 'react';
import { getText } from '../../../shared/lang';
import type { Alias } from '../../../shared/types';
import { ofLogin } from '../../../shared/widgets/dialogs/own-layer';
import { DIALOG_LAYER } from '../layers';
import { fail } from './fail';

const SAVE = '1';
const MASK = '-2';
const LONGEST = { alias: 20, description: 500 };

export type AliasField = 'alias' | 'desc';

interface AliasOptions extends Alias {
  /** Of the person. */
  name?: string;
  /** Where the user begins to write. */
  field: AliasField;
}

interface FieldsProps extends AliasOptions {
  onChange(typed: Partial<Alias>): void;
}

function Fields({ alias, description, field, onChange }: FieldsProps) {
  const id = useId();
  return (
    <>
      <label htmlFor={`${id}-name`}>{getText('infoCard.alias.name', '备注名称')}</label>
      <Input
        id={`${id}-name`}
        defaultValue={alias}
        autoFocus={field === 'alias'}
        onChange={({ target }) => onChange({ alias: target.value })}
      />
      <small>{getText('infoCard.alias.nameHint', '备注仅自己可见（最多20个字符）')}</small>
      <label htmlFor={`${id}-note`}>{getText('infoCard.alias.description', '备注描述')}</label>
      <Input.TextArea
        id={`${id}-note`}
        rows={3}
        defaultValue={description}
        autoFocus={field === 'desc'}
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

/** Asks what the user wants to call somebody. */
export function showAliasDialog(options: AliasOptions): Promise<Alias & { isSave: boolean }> {
  const { alias, description, name } = options;
  const typed: Alias = { alias, description };
  return new Promise((resolve) => {
    ofLogin.show({
      className: 'modal-set-alias',
      title: titleFor(name),
      content: <Fields {...options} onChange={(change) => Object.assign(typed, change)} />,
      btn: [
        { txt: getText('button.no', '取消') },
        { txt: getText('button.save', '保存'), type: 'primary' },
      ],
      maskClosable: false,
      maskProps: { style: { zIndex: DIALOG_LAYER } },
      onClickKey(key) {
        if (key === MASK) return undefined;
        const result = { alias: typed.alias.trim(), description: typed.description.trim() };
        const refusal = key === SAVE ? refusalOf(result) : undefined;
        if (refusal) {
          fail(refusal);
          return false;
        }
        resolve({ ...result, isSave: key === SAVE });
        return undefined;
      },
    });
  });
}

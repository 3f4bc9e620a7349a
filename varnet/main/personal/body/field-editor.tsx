import { Input } from 'component-kit';
import { focusAtEnd } from 'component-kit/focus';
import { isEnter } from 'component-kit/use-typed';
import { set } from 'lodash-es';
import type { KeyboardEvent } from 'react';
import { codeOf, reasonOf } from '../../../shared/answers/answer';
import { useLatest } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { useSavedText } from '../../../shared/widgets/use-saved-text';
import { store } from '../../store';
import { fail } from './fail';

interface FieldEditorProps {
  path: string;
  label: string;
  value: string;
  /** Characters that are allowed. */
  longest: number;
  /** Several lines, so that Enter begins another one. */
  isLong: boolean;
  onSaved(value: string): void;
  onClose(): void;
}

/** Saves what is typed by Enter, or by leaving the field. Esc leaves everything as it was. */
export function FieldEditor(props: FieldEditorProps) {
  const { path, label, value, longest, isLong, onSaved, onClose } = props;
  const latest = useLatest();

  async function saveEditByKey(typed: string): Promise<boolean> {
    const text = typed.trim();
    if (text.length > longest) {
      const told = '输入字符超出最大按长度({text})，请适当删减后再试。';
      fail(getText('infoCard.tooLong', told, { text: longest }));
      return false;
    }
    const counts = latest.join();
    const answer = await store.action.userInfo.updateCustomUserInfo(set({}, path, text));
    if (!counts()) return false;
    const isSaved = codeOf(answer) === 0;
    if (isSaved) onSaved(text);
    else fail(getText('infoCard.notSaved', '信息保存失败：') + reasonOf(answer));
    return isSaved;
  }

  const { field, finish } = useSavedText({
    name: 'FieldEditor',
    value,
    save: saveEditByKey,
    onClose,
  });
  const named = { ...field, ref: focusAtEnd, 'aria-label': label };
  if (isLong) return <Input.TextArea {...named} rows={3} />;
  const press = (event: KeyboardEvent) => {
    if (isEnter(event)) void finish();
  };
  return <Input {...named} onKeyDown={press} />;
}

import { Input } from 'component-kit';
import { holdEsc } from 'component-kit/esc';
import { useStable } from 'component-kit/use-stable';
import { isEnter } from 'component-kit/use-typed';
import { set } from 'lodash-es';
import { type KeyboardEvent, useCallback, useEffect, useRef, useState } from 'react';
import { codeOf, reasonOf } from '../../../shared/answers/answer';
import { useLatest } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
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
  const [typed, type] = useState(value);
  const isBusy = useRef(false);
  const latest = useLatest();
  const focus = useCallback((field: HTMLInputElement | HTMLTextAreaElement | null) => {
    field?.focus();
    field?.setSelectionRange(field.value.length, field.value.length);
  }, []);
  const cancel = useStable(() => {
    // The field is left when it goes, which mustn't save it.
    isBusy.current = true;
    onClose();
  });
  useEffect(() => holdEsc(cancel, 'FieldEditor'), [cancel]);

  async function saveEditByKey(): Promise<void> {
    if (isBusy.current) return;
    const text = typed.trim();
    if (text.length > longest) {
      const told = '输入字符超出最大按长度({text})，请适当删减后再试。';
      fail(getText('infoCard.tooLong', told, { text: longest }));
      return;
    }
    if (text === value.trim()) return onClose();
    isBusy.current = true;
    await latest.use(store.action.userInfo.updateCustomUserInfo(set({}, path, text)), (answer) => {
      isBusy.current = false;
      if (codeOf(answer) !== 0) {
        fail(getText('infoCard.notSaved', '信息保存失败：') + reasonOf(answer));
        return;
      }
      onSaved(text);
      onClose();
    });
  }

  const field = {
    ref: focus,
    value: typed,
    'aria-label': label,
    onChange: ({ target }: { target: { value: string } }) => type(target.value),
    onBlur: () => void saveEditByKey(),
  };
  if (isLong) return <Input.TextArea {...field} rows={3} />;
  const press = (event: KeyboardEvent) => {
    if (isEnter(event)) void saveEditByKey();
  };
  return <Input {...field} onKeyDown={press} />;
}

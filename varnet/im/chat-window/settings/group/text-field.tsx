import { holdEsc } from 'component-kit/esc';
import { isEnter } from 'component-kit/use-typed';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';

/** As the `ref` of a field: once, when it appears. One made anew would take the focus at each drawing. */
export const takeFocus = (field: HTMLElement | null): void => field?.focus();

interface TextFieldProps {
  value: string;
  label: string;
  /** Answers whether the field can go. */
  save(text: string): Promise<boolean>;
  onClose(): void;
}

/** One line that is saved by Enter, or by leaving it. Esc leaves everything as it was. */
export function TextField({ value, label, save, onClose }: TextFieldProps) {
  const [typed, type] = useState(value);
  const isSaving = useRef(false);
  useEffect(() => holdEsc(onClose, 'TextField'), [onClose]);

  const finish = async (): Promise<void> => {
    // Enter is followed by leaving the field.
    if (isSaving.current) return;
    isSaving.current = true;
    const isDone = typed.trim() === value.trim() || (await save(typed));
    isSaving.current = false;
    if (isDone) onClose();
  };
  const press = (event: KeyboardEvent) => {
    if (isEnter(event)) void finish();
  };
  return (
    <input
      ref={takeFocus}
      className="setting-field"
      value={typed}
      placeholder={label}
      aria-label={label}
      onChange={({ target }) => type(target.value)}
      onKeyDown={press}
      onBlur={() => void finish()}
    />
  );
}

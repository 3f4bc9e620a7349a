import { focusAtEnd } from 'component-kit/focus';
import { isEnter } from 'component-kit/use-typed';
import type { KeyboardEvent } from 'react';
import { useSavedText } from '../../../../shared/widgets/use-saved-text';

interface TextFieldProps {
  value: string;
  label: string;
  /** Answers whether the field can go. */
  save(text: string): Promise<boolean>;
  onClose(): void;
}

/** One line that is saved by Enter, or by leaving it. Esc leaves everything as it was. */
export function TextField({ label, ...text }: TextFieldProps) {
  const { field, finish } = useSavedText({ name: 'TextField', ...text });
  const press = (event: KeyboardEvent) => {
    if (isEnter(event)) void finish();
  };
  return (
    <input
      {...field}
      ref={focusAtEnd}
      className="setting-field"
      placeholder={label}
      aria-label={label}
      onKeyDown={press}
    />
  );
}

import { isEnter } from 'component-kit/use-typed';
import type { KeyboardEvent } from 'react';
import { useSavedText } from '../../../../shared/widgets/use-saved-text';

/**
 * For the `ref` of a field: focuses it once, when it appears. An inline function would do so at
 * each drawing.
 */
export const takeFocus = (field: HTMLElement | null): void => field?.focus();

interface TextFieldProps {
  value: string;
  label: string;
  /** Saves the text. Answers whether the field can close. */
  save(text: string): Promise<boolean>;
  onClose(): void;
}

/** A field that is saved by Enter, or when it loses the focus. Esc cancels. */
export function TextField({ label, ...text }: TextFieldProps) {
  const { field, finish } = useSavedText({ name: 'TextField', ...text });
  const press = (event: KeyboardEvent) => {
    if (isEnter(event)) void finish();
  };
  return (
    <input
      {...field}
      ref={takeFocus}
      className="setting-field"
      placeholder={label}
      aria-label={label}
      onKeyDown={press}
    />
  );
}

import { holdEsc } from 'component-kit/esc';
import { useStable } from 'component-kit/use-stable';
import { useEffect, useRef } from 'react';

/** Whether a field that has lost the focus is left: it also loses it to another window, for as long as that is used. */
export const isLeft = (field: Element): boolean => document.activeElement !== field;

interface SavedText {
  /** The field's name in the list of what Esc closes. */
  name: string;
  value: string;
  /** Answers whether it is stored. Else the field stays, with what was typed. */
  save(text: string): Promise<boolean>;
  onClose(): void;
}

/**
 * For a field that is saved by Enter, or by leaving it; Esc leaves everything as it was. What is typed while the
 * words before are being saved goes out after them.
 */
export function useSavedText({ name, value, save, onClose }: SavedText) {
  const typed = useRef(value);
  /** What the field opened with, or saved last. Its `value` changes when somebody else writes another one. */
  const stored = useRef(value);
  const state = useRef<'open' | 'saving' | 'asked' | 'closed'>('open');
  const is = (one: typeof state.current): boolean => state.current === one;
  const close = useStable(() => {
    // Removing the field fires `blur`, which mustn't save any more.
    state.current = 'closed';
    onClose();
  });
  useEffect(() => holdEsc(close, name), [close, name]);

  const isStored = (text: string): boolean => text.trim() === stored.current.trim();
  const finish = useStable(async (): Promise<void> => {
    if (is('saving')) state.current = 'asked';
    if (!is('open')) return;
    let text: string;
    do {
      state.current = 'saving';
      text = typed.current;
      if (isStored(text) || (await save(text))) stored.current = text;
    } while (is('asked') && typed.current !== text);
    if (is('closed')) return;
    state.current = 'open';
    if (isStored(typed.current)) close();
  });

  return {
    finish,
    field: {
      defaultValue: value,
      'data-saved-when-left': true,
      onChange: ({ target }: { target: { value: string } }): void => {
        typed.current = target.value;
      },
      onBlur({ target }: { target: Element }): void {
        if (isLeft(target)) void finish();
      },
    },
  };
}

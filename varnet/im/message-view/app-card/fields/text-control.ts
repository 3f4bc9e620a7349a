import { type ChangeEvent, type CompositionEvent, useState } from 'react';

type Control = HTMLInputElement | HTMLTextAreaElement;

/**
 * Takes what is typed whole or not at all. An input method writes in steps, which may be longer than what
 * comes of them: those count when it has finished.
 */
export function useTextControl(value: string, limit: number, take: (typed: string) => void) {
  const [draft, setDraft] = useState<string>();
  const accept = (typed: string) => {
    // What the app has written may be too long itself, and can then be shortened.
    if (typed.length <= limit || typed.length < value.length) take(typed);
  };
  return {
    value: draft ?? value,
    onChange({ target, nativeEvent }: ChangeEvent<Control>) {
      const isUnfinished = nativeEvent instanceof InputEvent && nativeEvent.isComposing;
      if (isUnfinished) setDraft(target.value);
      else accept(target.value);
    },
    onCompositionEnd({ currentTarget }: CompositionEvent<Control>) {
      setDraft(undefined);
      accept(currentTarget.value);
    },
  };
}

import { type ChangeEvent, type CompositionEvent, type KeyboardEvent, useState } from 'react';

type Field = HTMLInputElement | HTMLTextAreaElement;
type Typing = ChangeEvent<Field> | CompositionEvent<Field>;

/**
 * For a text field. An input method writes in steps, of which most are no words: they show in the field, and
 * `take` hears what comes of them.
 */
export function useTyped(value: string, take: (typed: string, event: Typing) => void) {
  const [unfinished, setUnfinished] = useState<string>();
  return {
    value: unfinished ?? value,
    onChange(event: ChangeEvent<Field>): void {
      const { target, nativeEvent } = event;
      const isComposing = nativeEvent instanceof InputEvent && nativeEvent.isComposing;
      if (isComposing) setUnfinished(target.value);
      else take(target.value, event);
    },
    onCompositionEnd(event: CompositionEvent<Field>): void {
      setUnfinished(undefined);
      take(event.currentTarget.value, event);
    },
  };
}

/** Whether the user has finished with a field: the Enter that takes a word of an input method is none of it. */
export const isEnter = ({ key, nativeEvent }: KeyboardEvent): boolean =>
  key === 'Enter' && !nativeEvent.isComposing;

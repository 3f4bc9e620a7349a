import { useTyped } from 'component-kit/use-typed';

/** Takes what is typed whole or not at all. */
export const useTextControl = (value: string, limit: number, take: (typed: string) => void) =>
  useTyped(value, (typed) => {
    // What the app has written may be too long itself, and can then be shortened.
    if (typed.length <= limit || typed.length < value.length) take(typed);
  });

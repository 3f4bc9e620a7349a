import { useTyped } from 'component-kit/use-typed';

/** Takes a typed value whole, or not at all if it is too long. */
export const useTextControl = (value: string, limit: number, take: (typed: string) => void) =>
  useTyped(value, (typed) => {
    // A value from the app may be too long already: the user can shorten it.
    if (typed.length <= limit || typed.length < value.length) take(typed);
  });

import type { KeyboardEvent } from 'react';

/** Arrow keys go through the buttons of a group, by so many at a time; Tab leaves the group. */
export const moveByKey =
  (steps: Readonly<Record<string, number>>) =>
  (event: KeyboardEvent<HTMLElement>): void => {
    const step = steps[event.key];
    if (!step) return;
    event.preventDefault();
    const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>('button')];
    const at = buttons.findIndex((button) => button.matches(':focus'));
    buttons[at + step]?.focus();
  };

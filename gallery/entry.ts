import type { ComponentType } from 'react';

export interface SpecimenProps {
  /** Picks the words of the page's language. */
  words: (zh: string, en: string) => string;
}

/**
 * The default export of a `NAME.gallery.tsx` beside a widget: the widget in all its states. The
 * gallery finds these files by itself.
 */
export interface Specimen {
  title: [zh: string, en: string];
  wide?: boolean;
  Show: ComponentType<SpecimenProps>;
}

/** What a stranger may send: markup, a turned reading direction, half a letter, no place to break. */
export const HOSTILE = `<img src=x onerror=alert(1)>\u202E\uD83D\u0007${'W'.repeat(100_000)}`;

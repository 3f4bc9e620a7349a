import type { CSSProperties } from 'react';
import { getColor } from '../../../shared/shared-utils';
import { type Rec, text } from '../../../shared/values/read';

/** The app's own colour, which the scheme makes readable. */
export function inkOf(color: unknown): CSSProperties | undefined {
  const name = text(color);
  return name ? ({ '--app-ink': getColor(name) } as CSSProperties) : undefined;
}

/** The colours that the app wants for a button. */
export function coloursOf({ color, bgcolor, bordercolor }: Rec): CSSProperties {
  const [ground, line] = [text(bgcolor), text(bordercolor)];
  return {
    ...inkOf(color),
    ...(line && { '--app-line': getColor(line) }),
    ...(ground && { backgroundColor: getColor(ground) }),
  } as CSSProperties;
}

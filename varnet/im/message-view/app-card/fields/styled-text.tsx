/*
 * Draws a read-only text whose size, weight and colour come from the field's input, as inline
 * style.
 */
import type { CSSProperties } from 'react';
import { text } from '../../../../shared/values/read';
import { isOn } from '../card-fields';
import { type FieldProps, FieldRow } from './field';

/**
 * Any other size finds nothing here, which leaves font undefined and so sets no inline font.
 */
const SIZES: Readonly<Record<string, string>> = { 1: 'var(--font-12)', 2: 'var(--font-16)' };

/** A text in the size and the colour that the app wants. */
export function AppCardStyledText(props: FieldProps) {
  const { text: content, bold, fontsize, color } = props.main.input;
  // The app writes the colour without its '#': 'ff0000' becomes '#ff0000'.
  const colour = text(color);
  const style = {
    font: SIZES[text(fontsize) ?? ''],
    ...(isOn(bold) && { fontWeight: 'var(--bold)' }),
    ...(colour && { '--app-ink': `#${colour}` }),
  } as CSSProperties;
  return (
    <FieldRow {...props} isColumn hasLine={false} isRequired={false}>
      <p className="card-value card-long-text card-own-colour" style={style}>
        {text(content)}
      </p>
    </FieldRow>
  );
}

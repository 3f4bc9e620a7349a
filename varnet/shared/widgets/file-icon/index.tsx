/*
 * Draws a badge for a file by its extension: the extension gives an icon type, and the type picks
 * the colour and either letters or a drawing.
 */
import './file-icon.css';
import type { CSSProperties } from 'react';
import { extIconTypes } from '../../app-config/constants';
import { table } from '../../values/read';
import { SvgIcon } from '../svg-icon';

const OTHER = 'icon_no';

const COLOURS = table({
  icon_word: '--file-word',
  icon_excel: '--file-excel',
  icon_ppt: '--file-slides',
  icon_pdf: '--file-pdf',
  icon_mp: '--file-media',
  icon_png: '--file-media',
  icon_zip: '--file-archive',
});

/** Known at a glance by their letters; the others have a drawing. */
const LETTERS = table({
  icon_word: 'DOC',
  icon_excel: 'XLS',
  icon_ppt: 'PPT',
  icon_pdf: 'PDF',
  icon_zip: 'ZIP',
});

/** What kind of file it is. */
export function FileIcon({ ext = '' }: { ext?: string }) {
  // An extension without an entry becomes `icon_no`, which is in neither table, so it gets the
  // plain text colour and a drawing.
  const type = extIconTypes[ext] ?? OTHER;
  const style = { '--type': `var(${COLOURS[type] ?? '--file-text'})` } as CSSProperties;
  return (
    <span className="file-icon" style={style} aria-hidden>
      {LETTERS[type] ?? <SvgIcon type={type} />}
    </span>
  );
}

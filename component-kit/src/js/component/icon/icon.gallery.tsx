/*
 * Draws the listed glyphs in one row, each with its name as key and tooltip. The type refuses an
 * unknown name, but not the omission of one.
 */
import type { Specimen } from '../../../../../gallery/entry';
import { type Glyph, Icon } from './index';

const GLYPHS: Glyph[] = [
  'search',
  'folder',
  'folder-open',
  'company',
  'bag',
  'group',
  'stars',
  'success',
  'error',
  'warning',
  'caret-down',
  'check',
  'minus',
  'close',
  'loading',
  'mobile',
];

export default {
  title: ['图标', 'Icons'],
  Show: () => (
    <div className="row">
      {GLYPHS.map((type) => (
        <Icon key={type} type={type} title={type} />
      ))}
    </div>
  ),
} satisfies Specimen;

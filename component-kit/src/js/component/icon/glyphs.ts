/** Code points of the icon font, by the names of the icon table's set "kit-font". */
export const glyphs = {
  search: 0xe628,
  'folder-open': 0xe6c2,
  folder: 0xe6c3,
  company: 0xe651,
  bag: 0xe6f2,
  group: 0xe6f3,
  stars: 0xe6f4,
  success: 0xe6fa,
  error: 0xe6fb,
  warning: 0xe6fc,
  'caret-down': 0xe653,
  check: 0xe655,
  minus: 0xe657,
  close: 0xe64a,
  loading: 0xe601,
  mobile: 0xe72b,
};

export type Glyph = keyof typeof glyphs;

export interface LetterAvatar {
  text?: string;
  id?: string | number;
  width?: number;
  height?: number;
  fontSize?: string;
}

/** A square with the letters of a name, as a PNG data address. Takes one record, too. */
export function avatarBase64(
  _text?: string | LetterAvatar,
  _id?: string | number,
  _width = 22,
  _height = 22,
  _fontSize = '10px',
): string {
  return '';
}

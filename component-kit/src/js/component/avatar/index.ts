import ondrel from 'ondrel';

const FONTS = 'Tahoma, Hiragino Sans GB, Helvetica Neue, Microsoft YaHei, sans-serif';

interface LetterAvatar {
  /** The name. */
  text?: string;
  id?: string | number;
  /** Pixels. */
  width?: number;
  height?: number;
  fontSize?: string;
}

const PALETTE: readonly string[] = ondrel.USER_AVATAR_BG_COLOR_CONF;
const colors = new Map<string, string>();

const between = (from: number, to: number): number =>
  from + Math.floor(Math.random() * (to - from + 1));

/** The colour of an id. Where the palette has none for it, a random one that then stays. */
export function avatarBgColor(id?: string | number): string {
  const key = String(id);
  const known = colors.get(key);
  if (known) return known;
  const color =
    PALETTE[Number(id) % PALETTE.length] ??
    `rgb(${between(80, 244)}, ${between(129, 208)}, ${between(92, 205)})`;
  colors.set(key, color);
  return color;
}

/** The end of a short name, the start of a long one. */
export const avatarLetters = (name: string): string =>
  name.length <= 4 ? name.slice(-2) : name.slice(0, 2);

function drawAvatar({ text = '', id, width = 22, height = 22, fontSize = '10px' }: LetterAvatar) {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d');
  if (!context) return '';
  context.fillStyle = avatarBgColor(id);
  context.fillRect(0, 0, width, height);
  context.fillStyle = '#fff';
  context.font = `${fontSize} ${FONTS}`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillText(avatarLetters(text), width / 2, height / 2);
  return canvas.toDataURL('image/png');
}

/** A square with the letters of a name, as a PNG data address. Takes the values one by one, too. */
export function avatarBase64(
  text?: string | LetterAvatar,
  id?: string | number,
  width?: number,
  height?: number,
  fontSize?: string,
): string {
  return drawAvatar(typeof text === 'object' ? text : { text, id, width, height, fontSize });
}

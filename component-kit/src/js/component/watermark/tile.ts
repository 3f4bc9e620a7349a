import { watermarkStyle } from './style';

const watermarkCache = new Map<string, string>();

const FONTS =
  'PingFangSC-Regular, PingFang SC, Hiragino Sans GB, Microsoft YaHei, WenQuanYi Micro Hei, Tahoma, sans-serif';
const ANGLE = -Math.PI / 6;

export const keyOf = (texts: readonly string[]): string => texts.join('--');

interface Pen {
  color?: string;
  fontSize?: string;
  /** Pixels. */
  cell?: number;
}

function drawTile(texts: readonly string[], pen: Pen): string {
  const { color = 'rgba(166, 166, 166, 0.12)', fontSize = '13px', cell = 160 } = pen;
  const canvas = document.createElement('canvas');
  const side = cell * texts.length;
  canvas.width = side;
  canvas.height = side;
  const context = canvas.getContext('2d');
  if (!context) return '';
  context.textBaseline = 'middle';
  context.textAlign = 'center';
  context.font = `${fontSize} ${FONTS}`;
  context.fillStyle = color;

  const write = (text: string, x: number, y: number) => {
    context.save();
    context.translate(x, y);
    context.rotate(ANGLE);
    context.fillText(text, 0, 0);
    context.restore();
  };
  texts.forEach((text, index) => {
    const neighbour = texts[index + 1] || texts[0] || '';
    // The first row runs over both edges, so that the repeated tiles meet in it.
    for (const y of index === 0 ? [0, side] : [cell * index]) {
      write(neighbour, 0, y);
      write(text, side / 2, y);
      write(neighbour, side, y);
    }
  });
  return canvas.toDataURL('image/png');
}

/**
 * The watermark's tile as a PNG data address. It becomes the background of every element that carries
 * the same texts, and is drawn anew only for another colour or type size.
 */
export function getWatermarkDataUrl(
  texts: readonly string[],
  color?: string,
  fontSize?: string,
  cell?: number,
): string {
  const key = keyOf(texts);
  const known = watermarkCache.get(key);
  if (known && !color && !fontSize) return known;
  const url = drawTile(texts, { color, fontSize, cell });
  watermarkStyle().append(
    `[data-watermark-text="${CSS.escape(key)}"]{background-image:url(${url})}\n`,
  );
  watermarkCache.set(key, url);
  return url;
}

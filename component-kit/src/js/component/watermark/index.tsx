import type { ReactNode } from 'react';

export interface WatermarkProps {
  text?: string | readonly string[];
  color?: string;
  className?: string;
}

export function Watermark(_props: WatermarkProps): ReactNode {
  return null;
}

/** The watermark's tile as a PNG data address. */
export function getWatermarkDataUrl(
  _texts: readonly string[],
  _color?: string,
  _fontSize?: string,
  _cell?: number,
): string {
  return '';
}

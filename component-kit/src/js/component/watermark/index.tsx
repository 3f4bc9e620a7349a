import { useEffect, useState } from 'react';
import { page } from '../../config/page';
import { prefixWatermark } from '../../config/prefix';
import { classNames } from '../../util/class-names';
import { getWatermarkDataUrl, keyOf } from './tile';

export { getWatermarkDataUrl } from './tile';

export interface WatermarkProps {
  /** Read once: give the element a key made of the texts where they change. */
  text?: string | readonly string[];
  color?: string;
  className?: string;
}

/** Covers its positioned parent with faint slanted texts. */
export function Watermark({ text = '', color, className }: WatermarkProps) {
  const [texts] = useState(() => (typeof text === 'string' ? [text] : text));
  const [firstColor] = useState(color);
  const key = keyOf(texts);

  useEffect(() => {
    if (!key) return;
    getWatermarkDataUrl(texts, firstColor);
    page._setWatermarkColorByRgba = (...pen) => void getWatermarkDataUrl(texts, ...pen);
  }, [key, texts, firstColor]);

  if (!key) return null;
  return <div className={classNames(prefixWatermark, className)} data-watermark-text={key} />;
}

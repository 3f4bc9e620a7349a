/*
 * Lays two slanted texts over one positioned box, the second with a quote, a backslash and a line
 * break, which the watermark's CSS selector must escape.
 */
import type { Specimen } from '../../../../../gallery/entry';
import { Watermark } from './index';

export default {
  title: ['水印', 'Watermark'],
  Show: ({ words }) => (
    <div style={{ position: 'relative', width: '100%', height: 240 }}>
      <Watermark
        text={[words('张三', 'Emma Brown'), 'a"b\\c\nd']}
        color="rgba(128, 128, 128, 0.4)"
      />
    </div>
  ),
} satisfies Specimen;

/*
 * Lets the gallery open the viewer with a common picture, an address that can't load and a very
 * wide picture, so that fitting, failure and both ends can be tried. The index lives in one call
 * of open, so each click on the button begins at the first picture.
 */
import { Button } from 'component-kit';
import type { Specimen } from '../../../../../gallery/entry';
import { inPageViewer } from './index';

const drawn = (colour: string, width: number, height: number): string =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="${colour}"/><circle cx="50%" cy="50%" r="60" fill="#fff"/></svg>`,
  )}`;

const PICTURES = [drawn('#35547f', 900, 600), 'nowhere:', drawn('#5f8291', 2400, 300)];

function open(): void {
  let index = 0;
  const view = () => ({
    url: PICTURES[index] ?? '',
    status: 'done' as const,
    isMultiple: true,
    isFirstImg: index === 0,
    isLastImg: index === PICTURES.length - 1,
  });
  const viewer = inPageViewer(
    (direction) => {
      // Needs no check of the range: the viewer doesn't turn past a picture that view marks as
      // first or last.
      index += direction === 'up' ? -1 : 1;
      viewer.update(view());
    },
    () => {},
  );
  viewer.open(view());
}

export default {
  title: ['图片查看器', 'Picture viewer'],
  Show: ({ words }) => <Button onClick={open}>{words('打开', 'Open')}</Button>,
} satisfies Specimen;

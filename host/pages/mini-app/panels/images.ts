/*
 * Turns an app's options into a panel with pictures, a title and a text, and reports 0 for the
 * first button and 1 for the optional second. Picture addresses are resolved against the app's
 * folder and go into a reel, which keeps its own index and passes the picture shown to `enlarge`
 * on a click.
 */
import { fields, list, texts } from '../../../component/util/read';
import { element, iconButton } from '../../dom';
import { mark, say } from '../speech';
import { words } from '../words';
import type { Panel } from './panels';
import { textOf, titleOf } from './parts';

export function imagesPanel(
  options: unknown,
  folder: string,
  close: (buttonIndex: number) => void,
  enlarge: (image: string) => void,
): Panel {
  const { images, title, content, buttonLabels } = fields(options);
  const [confirm, second] = list(buttonLabels).map(words);
  // Empty entries must go before resolving, or they would become the address of the folder itself.
  const addresses = texts(images)
    .filter(Boolean)
    .map((image) => addressOf(image, folder));
  return {
    kind: 'images',
    title: words(title) || words(content) || say('picture'),
    content: [
      ...(addresses.length ? [reel(addresses, enlarge)] : []),
      titleOf(title),
      textOf(content),
    ],
    confirm: { label: confirm || say('yes'), act: () => close(0) },
    cancel: second ? { label: second, act: () => close(1) } : undefined,
  };
}

/** Pictures may come with the app. */
function addressOf(image: string, folder: string): string {
  // The folder must end in a slash: `img/a.png` in `/x/app/` gives `/x/app/img/a.png`, but in
  // `/x/app` it gives `/x/img/a.png`.
  const base = new URL(folder, document.baseURI);
  return URL.canParse(image, base) ? new URL(image, base).href : image;
}

/** One picture at a time; a click shows it large. */
function reel(addresses: string[], enlarge: (image: string) => void): HTMLElement {
  let index = 0;
  const image = Object.assign(new Image(), { alt: '' });
  const failure = element('span', '', say('pictureFailed'));
  image.addEventListener('load', () => {
    image.hidden = false;
  });
  image.addEventListener('error', () => {
    failure.hidden = false;
  });
  const large = element('button', 'picture');
  large.title = say('enlarge');
  large.append(image, failure);
  large.addEventListener('click', () => {
    // The image is hidden until it has loaded, so a click while it loads or after a failure does
    // nothing.
    if (!image.hidden) enlarge(image.src);
  });

  const turn = (by: number) => {
    index += by;
    image.hidden = true;
    failure.hidden = true;
    image.src = addresses[index] ?? '';
    // The disabled ends keep the index in range: with three pictures, `earlier` is off at 0 and
    // `later` at 2.
    earlier.disabled = index === 0;
    later.disabled = index === addresses.length - 1;
  };
  const earlier = mark(
    iconButton('earlier', () => turn(-1)),
    'title',
    'previous',
  );
  const later = mark(
    iconButton('later', () => turn(1)),
    'title',
    'next',
  );
  // Loads the first picture. It has to follow both buttons, because `turn` sets their state.
  turn(0);

  const box = element('div', 'reel');
  box.append(large, ...(addresses.length > 1 ? [earlier, later] : []));
  return box;
}

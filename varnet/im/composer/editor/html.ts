import createFilter from 'dompurify';
import { getUuid } from '../../../shared/values/uuid';
import type { Mention, PictureItem } from './api';
import { isEmoji, isMention, isPicture, PICTURE_TEXT } from './nodes';
import { type Content, contentOf } from './to-value';

/** No addresses among them: nothing that is pasted loads anything. */
const ALLOWED_ATTR = ['class', 'style', 'alt'];
const FORBID_TAGS = ['style', 'audio', 'video', 'source', 'track', 'picture'];

/** The styles that are kept, since they separate lines and blanks. */
const LAYOUT = ['display', 'white-space'];

interface Reading {
  /** Whether a mention that was written in this conversation means somebody here. */
  isOwn(sid: string | undefined): boolean;
  toItem(node: HTMLElement): PictureItem | undefined;
}

/** The page's element in which foreign text is laid out to be read as a person reads it. */
function layoutBox(): HTMLElement {
  const known = document.getElementById('rich_text_trans');
  if (known) return known;
  const box = document.createElement('div');
  box.id = 'rich_text_trans';
  box.setAttribute('desc', '富文本与消息数据互转专用');
  box.setAttribute('aria-hidden', 'true');
  // Its text counts only while it is drawn.
  box.style.cssText = 'position: fixed; left: -9999px; width: 999px; height: 0; overflow: hidden';
  document.body.append(box);
  return box;
}

function keepLayout({ style }: HTMLElement): void {
  const kept = LAYOUT.map((name) => `${name}: ${style.getPropertyValue(name)}`);
  style.cssText = kept.join(';');
}

/** What HTML from anywhere says, in the editor's terms. Nothing when nothing is left of it. */
export function readHtml(html: string, { isOwn, toItem }: Reading): Content | undefined {
  const fragment = createFilter(window).sanitize(html, {
    ALLOWED_ATTR,
    FORBID_TAGS,
    ALLOW_DATA_ATTR: true,
    RETURN_DOM_FRAGMENT: true,
  });
  if (!fragment) return undefined;
  const id = getUuid();
  const found: PictureItem[] = [];
  const at: Mention[] = [];
  for (const element of fragment.querySelectorAll('*')) {
    if (isPicture(element)) {
      const picture = toItem(element);
      element.replaceWith(picture ? `[IMG:${id}:${found.length}]` : PICTURE_TEXT);
      if (picture) found.push(picture);
    } else if (isEmoji(element)) {
      element.replaceWith(element.getAttribute('alt') ?? '');
    } else if (element instanceof HTMLImageElement) {
      element.remove();
    } else {
      const { uid, name, sid } = isMention(element) ? element.dataset : {};
      if (uid && name && isOwn(sid)) at.push({ uid, name });
      if (element instanceof HTMLElement) keepLayout(element);
    }
  }
  if (!fragment.hasChildNodes()) return undefined;
  const box = layoutBox();
  box.replaceChildren(fragment);
  // biome-ignore lint/performance/useDomNodeTextContent: lines and columns as they are drawn
  const read = box.innerText.split(new RegExp(`\\[IMG:${id}:(\\d+)\\]`));
  box.replaceChildren();
  // Every second piece is the number of a picture. Some may lie in what nobody sees.
  const texts = read.filter((_, place) => place % 2 === 0);
  const pictures = read.flatMap((number, place) =>
    place % 2 ? (found[Number(number)] ?? []) : [],
  );
  return contentOf({ texts, pictures, at });
}

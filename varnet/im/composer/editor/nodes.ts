import { MENTION_END } from '../../../shared/messages/html/mention-end';
import type { Emoji } from '../../store/emo';
import type { Mention, PictureItem } from './api';

/** Class of the editing area, by which nodes of an editor are recognised. */
export const AREA_CLASS = 'msg-rich-text-inner';

/** Without it the caret couldn't stand in front of a mention that nothing precedes in its line. */
export const GUARD = '\u200B';

const withClass =
  (name: string) =>
  (node: Node | null | undefined): node is HTMLElement =>
    node instanceof HTMLElement && node.classList.contains(name);

export const isMention = withClass('item-at');
export const isEmoji = withClass('item-emoji');
export const isPicture = withClass('item-pic');

export const isText = (node: Node | null | undefined): node is Text => node instanceof Text;
export const isBreak = (node: Node | null | undefined): boolean => node instanceof HTMLBRElement;
export const isGuard = (node: Node | null | undefined): node is Text =>
  isText(node) && node.data === GUARD;

type Fields = Record<string, string | number | undefined>;

function image(
  className: string,
  fields: { src: string; alt: string; title?: string },
  data: Fields,
) {
  const element = Object.assign(new Image(), fields, { className });
  for (const [name, value] of Object.entries(data)) {
    if (value !== undefined) element.dataset[name] = String(value);
  }
  return element;
}

export function mentionNode({ uid, name }: Mention, sid: string): HTMLElement {
  const element = document.createElement('span');
  element.className = 'item-at';
  element.contentEditable = 'false';
  element.textContent = `@${name}${MENTION_END}`;
  Object.assign(element.dataset, { uid, name, sid });
  return element;
}

export const emojiNode = ({ tips, url = '' }: Emoji): HTMLElement =>
  image('item-emoji', { src: url, alt: `[${tips}]` }, { tips });

export const PICTURE_TEXT = '[图片]';

/** A picture that `src` shows: one of the server's, or one that only the draft knows. */
export function pictureNode(item: PictureItem, src: string, draftFid?: string): HTMLElement {
  const { width, height, name = '', file, mid, md5, size, ext } = item;
  const known = draftFid ? { draftFid } : { mid, md5, size, name, ext };
  const title = file?.name ?? name;
  const element = image('item-pic', { src, title, alt: PICTURE_TEXT }, { width, height, ...known });
  // It has its place before it has loaded.
  if (Number(width) > 0 && Number(height) > 0) {
    element.width = Number(width);
    element.height = Number(height);
    element.style.setProperty('--height', `${Number(height)}px`);
  }
  return element;
}

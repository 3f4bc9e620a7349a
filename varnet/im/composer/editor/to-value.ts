/*
 * Reads an editing area back into what is sent or saved: the plain text, the mentions and the list
 * of items. collect walks the nodes in order and gathers runs of text with pictures between them;
 * contentOf then removes guards and outer line breaks and weaves runs and pictures together.
 */
import type { Mention, PictureItem, RichItem } from './api';
import { GUARD, isBreak, isEmoji, isMention, isPicture, isText, PICTURE_TEXT } from './nodes';

export interface Content {
  txt: string;
  at: Mention[];
  msgs: RichItem[];
}

/** Runs of text with the pictures between them: always one run more than pictures. */
interface Parts {
  texts: string[];
  pictures: PictureItem[];
  at: Mention[];
}

type ToItem = (node: HTMLElement) => PictureItem | undefined;

function collect(nodes: Iterable<Node>, toItem: ToItem, parts: Parts): Parts {
  const { texts, pictures, at } = parts;
  const write = (text: string): void => {
    // Needs at least one run to exist, which is why toContent starts with [''].
    texts[texts.length - 1] += text;
  };
  for (const node of nodes) {
    if (isText(node)) write(node.data);
    else if (isBreak(node)) write('\n');
    else if (isEmoji(node)) write(node.getAttribute('alt') ?? '');
    else if (isPicture(node)) {
      const picture = toItem(node);
      // A picture that can't be had any more becomes words in the current run. No new run begins,
      // so runs and pictures still match by place.
      if (!picture) write(PICTURE_TEXT);
      else {
        pictures.push(picture);
        texts.push('');
      }
    } else {
      const { uid, name } = isMention(node) ? node.dataset : {};
      if (uid && name) at.push({ uid, name });
      // Other elements count by their children, written into the same parts. A mention's visible
      // text gets into the run this way too.
      collect(node.childNodes, toItem, parts);
    }
  }
  return parts;
}

/** Line breaks around all of it aren't part of it, and blanks alone are nothing. */
export function contentOf({ texts, pictures, at }: Parts): Content {
  const last = texts.length - 1;
  const msgs: RichItem[] = [];
  let txt = '';
  texts.forEach((written, place) => {
    let val = written.replaceAll(GUARD, '');
    // Only the outer ends are trimmed: "\nhi", a picture and "\n\n" give the items "hi" and the
    // picture, while breaks right beside the picture on its inner side would stay.
    if (place === 0) val = val.replace(/^[\r\n]+/, '');
    if (place === last) val = val.replace(/[\r\n]+$/, '');
    if (val) msgs.push({ key: 'txt', val });
    const picture = pictures[place];
    if (picture) msgs.push(picture);
    txt += picture ? val + PICTURE_TEXT : val;
  });
  const [only] = msgs;
  const isBlank = msgs.length === 1 && only?.key === 'txt' && /^\s*$/.test(only.val);
  // Blanks alone leave msgs empty, but txt still holds them.
  return { txt, at, msgs: isBlank ? [] : msgs };
}

/** What the nodes of an editing area say. */
export const toContent = (nodes: Iterable<Node>, toItem: ToItem): Content =>
  contentOf(collect(nodes, toItem, { texts: [''], pictures: [], at: [] }));

import { atRegStr, emojiRegStr } from '../../../shared/messages';
import { store } from '../../store';
import type { PictureItem, RichInput, RichItem } from './api';
import { emojiNode, mentionNode } from './nodes';

const MARK = new RegExp(`\\r\\n?|\\n|${atRegStr}|${emojiRegStr}`, 'g');

type People = NonNullable<RichInput['at']>;

interface Making {
  sessionId: string;
  at: People;
  toPicture(item: PictureItem): Node;
}

/** The node that a mark in a text stands for, if it is one. */
function markNode([mark, mentioned, emoji]: RegExpExecArray, { at, sessionId }: Making) {
  if (mentioned) {
    const person = at.find(({ n, name }) => (n || name) === mentioned);
    return person?.uid ? mentionNode({ uid: person.uid, name: mentioned }, sessionId) : undefined;
  }
  const known = emoji ? store.state.emo.emoInfo[emoji] : undefined;
  if (emoji) return known?.url ? emojiNode(known) : undefined;
  return mark ? document.createElement('br') : undefined;
}

function textNodes(text: string, making: Making): Node[] {
  const nodes: Node[] = [];
  let done = 0;
  const writeUpTo = (end: number): void => {
    if (end > done) nodes.push(new Text(text.slice(done, end)));
  };
  for (const found of text.matchAll(MARK)) {
    const node = markNode(found, making);
    if (!node) continue;
    writeUpTo(found.index);
    nodes.push(node);
    done = found.index + found[0].length;
  }
  writeUpTo(text.length);
  return nodes;
}

/** The nodes that show these items in an editing area. */
export const toNodes = (items: readonly RichItem[], making: Making): Node[] =>
  items.flatMap((item) =>
    item.key === 'img' ? making.toPicture(item) : textNodes(item.val, making),
  );

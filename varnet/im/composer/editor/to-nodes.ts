/*
 * Builds editing nodes from rich items. Pictures go to the caller's toPicture; a text is first cut
 * at the ends of mentions, and what lies between them is then cut at line breaks and emoji. One
 * Mentions object serves all the texts, in the order of the items.
 */
import { emojiRegStr, MENTION_END, Mentions } from '../../../shared/messages';
import { store } from '../../store';
import type { PictureItem, RichInput, RichItem } from './api';
import { emojiNode, mentionNode } from './nodes';

/**
 * The pair \r\n is tried before a lone \n, so it makes one line break and not two.
 */
const MARK = new RegExp(`\\r\\n?|\\n|${emojiRegStr}`, 'g');

interface Making {
  sessionId: string;
  at: NonNullable<RichInput['at']>;
  toPicture(item: PictureItem): Node;
}

/** The node that a mark in a text stands for, if it is one. */
function markNode([, emoji]: RegExpExecArray): Node | undefined {
  // No captured emoji means that the line break part of the pattern has matched.
  if (!emoji) return document.createElement('br');
  const known = store.state.emo.emoInfo[emoji];
  return known?.url ? emojiNode(known) : undefined;
}

function plainNodes(text: string): Node[] {
  const nodes: Node[] = [];
  let done = 0;
  const writeUpTo = (end: number): void => {
    if (end > done) nodes.push(new Text(text.slice(done, end)));
  };
  for (const found of text.matchAll(MARK)) {
    const node = markNode(found);
    // An emoji that the store doesn't know stays text: `done` isn't moved, so its letters go out
    // with the next plain run.
    if (!node) continue;
    writeUpTo(found.index);
    nodes.push(node);
    // For "a\r\nb" the break is found at 1 and `done` becomes 3, which gives "a", a br and "b".
    done = found.index + found[0].length;
  }
  writeUpTo(text.length);
  return nodes;
}

function textNodes(text: string, mentions: Mentions, sessionId: string): Node[] {
  const pieces = text.split(MENTION_END);
  // What follows the last end mark can't be a mention. A text without a mark is all rest.
  const rest = pieces.pop() ?? '';
  const mentioning = pieces.flatMap((piece) => {
    const mention = mentions.take(piece);
    // The split has swallowed the end mark, so it is put back where the piece holds no mention.
    if (!mention) return plainNodes(piece + MENTION_END);
    const { at, uid, name } = mention;
    return [...plainNodes(piece.slice(0, at)), mentionNode({ uid, name }, sessionId)];
  });
  return [...mentioning, ...plainNodes(rest)];
}

/** The nodes that show these items in an editing area. */
export function toNodes(items: readonly RichItem[], { at, sessionId, toPicture }: Making): Node[] {
  const mentions = new Mentions(at, (name) => name);
  return items.flatMap((item) =>
    item.key === 'img' ? toPicture(item) : textNodes(item.val, mentions, sessionId),
  );
}

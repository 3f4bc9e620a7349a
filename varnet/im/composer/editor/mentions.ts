/*
 * Inserts and removes mentions, and reads the keyword that is being typed in front of the caret.
 * Reading and deleting the keyword share one search in the text left of the caret, so both see the
 * same match. Insertion and removal call `history.begin` before they touch any node.
 */
import type { MessageEditorApi } from './api';
import type { EditorCore } from './core';
import { isGuard, isMention, isText, mentionNode } from './nodes';

/** What may be typed to find a member. Capital letters end it. */
const KEYWORD = '([\\u4E00-\\u9FA5a-z0-9\\-_]{0,20})$';
const TYPED = new RegExp(`[@\\uFF20]${KEYWORD}`);
/** While several are being chosen, the sign is typed only once. */
const TYPED_NEXT = new RegExp(`[@\\uFF20]?${KEYWORD}`);

type Mentioning = Pick<
  MessageEditorApi,
  'insertAt' | 'removeAt' | 'getAtKeyword' | 'removeAtKeyWordByRange' | 'getCursorLeftObj'
>;

export function mentioning(core: EditorCore): Mentioning {
  const { area, caret, sessionId, history } = core;

  function getCursorLeftObj(): ReturnType<Mentioning['getCursorLeftObj']> {
    const range = caret.range();
    const sel = getSelection();
    if (!range || !sel) return null;
    const { endContainer: node, endOffset: offset } = range;
    // Only reads, and leaves the caret alone: an input method may be at work.
    const before = node.childNodes[offset - 1];
    // A caret between two nodes counts as standing at the end of the text before it.
    if (isText(before)) return { sel, node: before, offset: before.length, txt: before.data };
    return { sel, node, offset, txt: isText(node) ? node.data.slice(0, offset) : '' };
  }

  // With `multiple` there is a match for any text, since both the sign and the keyword may be
  // missing; "hi li" gives "li".
  const typed = (multiple: boolean) => {
    const left = getCursorLeftObj();
    return { left, found: (multiple ? TYPED_NEXT : TYPED).exec(left?.txt ?? '') };
  };

  function removeAtKeyWordByRange(multiple = false): boolean {
    const { left, found } = typed(multiple);
    if (!left || !found || !isText(left.node)) return false;
    // Takes out the sign and the keyword only; text behind the caret stays.
    left.node.deleteData(found.index, found[0].length);
    if (left.node.length > 0) return true;
    const { previousSibling: before } = left.node;
    // The caret moves to the end of the preceding text before its own, now empty, node goes.
    if (isText(before)) caret.put(before, before.length);
    left.node.remove();
    return true;
  }

  return {
    getCursorLeftObj,
    removeAtKeyWordByRange,

    getAtKeyword(multiple = false) {
      const { left, found } = typed(multiple);
      return { keyword: found?.[1] ?? null, txt: left?.txt ?? '' };
    },

    insertAt({ uid, name, byAtSelect, atMultiple }, record = true) {
      if (!uid || !name || core.state.draftReading) return;
      caret.focus();
      history.begin();
      if (byAtSelect) removeAtKeyWordByRange(atMultiple);
      // The mention is followed by a blank in a text node of its own, which `removeAt` looks for.
      core.insertNodes([mentionNode({ uid, name }, sessionId), new Text(' ')], record, 'insertAt');
    },

    removeAt({ uid, _isAtUnselected }) {
      const node = [...area.getElementsByClassName('item-at')]
        .filter(isMention)
        .findLast(({ dataset }) => dataset.uid === uid);
      if (!node) return;
      history.begin();
      const { previousSibling, nextSibling } = node;
      // The blank goes along only while it is all that its node holds; if the user's words have
      // joined it, the node stays.
      if (isText(nextSibling) && nextSibling.data === ' ') nextSibling.remove();
      if (isGuard(previousSibling)) previousSibling.remove();
      if (_isAtUnselected) core.mentions.expect(uid);
      node.remove();
      core.changed('removeAt');
    },
  };
}

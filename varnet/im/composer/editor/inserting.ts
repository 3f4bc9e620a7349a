/*
 * Turns text, pictures, stickers and whole messages into nodes of the editor, and holds the number
 * of pictures to the owner's limit. Text, pictures and stickers take one path, which checks first,
 * then clears the area if an edit begins, and only then inserts. Emojis go straight to the core,
 * past the draft check and the limit.
 */
import type { MessageEditorApi, RichInput, RichItem } from './api';
import { layAside } from './aside';
import type { EditorCore } from './core';
import { tellLimit } from './limit';
import { emojiNode } from './nodes';
import { toNodes } from './to-nodes';
import { fromWire } from './wire';

type Inserting = Pick<
  MessageEditorApi,
  | 'insertText'
  | 'insertRichValue'
  | 'insertEmoji'
  | 'insertImgs'
  | 'insertPicEmoji'
  | 'getImgsCount'
  | 'verifyImgsCount'
>;

const picturesIn = (items: readonly RichItem[]): number =>
  items.filter(({ key }) => key === 'img').length;

export function inserting(core: EditorCore): Inserting {
  const { area, sessionId, state, pictures } = core;

  const getImgsCount = (): number => area.getElementsByClassName('item-pic').length;

  function verifyImgsCount(adding = 0): boolean {
    const { maxImgCount } = core.owner();
    const held = getImgsCount();
    if (held + adding <= maxImgCount) return true;
    tellLimit(maxImgCount, held, adding);
    return false;
  }

  /** Makes room for an edit. */
  function clear(): void {
    // What stands in the area is read and laid aside before the next line empties it.
    state.set({ quote: null, aside: layAside(core.read()) });
    area.replaceChildren();
    core.history.clear();
  }

  // Answers false, with nothing changed, while a draft is being read, without items or quote, or
  // with too many pictures. Explicit `msgs` and `quote` win over those in `dt`.
  function insertRichValue(value: RichInput): boolean {
    if (state.draftReading) return false;
    const { dt, at = [], modifyInfo } = value;
    const body = dt && fromWire(dt);
    const msgs = value.msgs ?? body?.msgs ?? [];
    const quote = value.quote ?? body?.quote;
    if (msgs.length === 0 && !quote) return false;
    // The pictures that are there make room.
    const leaving = modifyInfo ? getImgsCount() : 0;
    // Must precede `clear`, or a refusal would cost the user his text. With a limit of 9 and 4
    // pictures held, an edit with 6 counts as 4 + (6 - 4) = 6 and passes, while a plain insertion
    // of 6 makes 10 and is refused.
    if (!verifyImgsCount(picturesIn(msgs) - leaving)) return false;
    if (modifyInfo) clear();
    // Set only now, since `clear` resets the quote.
    if (quote) state.set({ quote });
    if (modifyInfo) {
      core.owner().onModifyInfoChange?.(modifyInfo);
      state.set({ modifyInfo });
    }
    core.insertNodes(toNodes(msgs, { sessionId, at, toPicture: pictures.toNode }));
    if (modifyInfo) core.draft.beginEdit();
    value.onTaken?.();
    return true;
  }

  const insertItems = (msgs: RichItem[]): boolean => insertRichValue({ msgs });

  return {
    getImgsCount,
    verifyImgsCount,
    insertRichValue,
    insertText: (val) => insertItems([{ key: 'txt', val }]),
    insertEmoji: (emoji) => core.insertNodes([emojiNode(emoji)]),
    insertImgs: (files) => insertItems(files.map((file) => ({ key: 'img', ...file }))),
    insertPicEmoji: (sticker) => insertItems([{ key: 'img', ...sticker }]),
  };
}

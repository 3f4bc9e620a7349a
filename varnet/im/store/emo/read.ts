/*
 * Turns untyped values from the server or the device into the emoji, tab and sticker types, so
 * that the rest can rely on their fields. Missing texts become empty ones and don't raise an
 * error.
 */
import { list, number, record, text } from '../../../shared/values/read';
import type { Emoji, EmojiTab, Sticker, StickerSet } from './state';

const textOf = (value: unknown): string => text(value) ?? '';

export const readEmojis = (value: unknown): Emoji[] =>
  list(value).flatMap((entry) => {
    const { tips, url } = record(entry);
    // An entry without a name is dropped, since the table is keyed by it. A missing `url` stays
    // undefined.
    return text(tips) ? { tips: textOf(tips), url: text(url) } : [];
  });

export const readTabs = (value: unknown): EmojiTab[] =>
  list(value).map((entry) => {
    const { _id, tab_type, tab_icon, tab_name } = record(entry);
    return {
      _id: textOf(_id),
      tab_type: number(tab_type),
      tab_icon: textOf(tab_icon),
      tab_name: textOf(tab_name),
    };
  });

/**
 * Never refuses a sticker: one that lacks its width gets '', and whoever needs the width must
 * check. `inline` may come as a boolean or as the text 'true'.
 */
export function readSticker(value: unknown): Sticker {
  const { mid, md5, size, ext, width, height, name, inline } = record(value);
  return {
    mid: textOf(mid),
    md5: textOf(md5),
    size: textOf(size),
    ext: textOf(ext),
    width: textOf(width),
    height: textOf(height),
    name: textOf(name),
    inline: inline === true || inline === 'true',
  };
}

export const readStickerSets = (value: unknown): StickerSet[] =>
  list(value).map((entry) => {
    const { type, iconFid, tabName, emojis } = record(entry);
    return {
      type: textOf(type),
      iconFid: textOf(iconFid),
      tabName: textOf(tabName),
      emojis: list(emojis).map(readSticker),
    };
  });

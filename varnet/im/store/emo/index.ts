/** The user's stickers. */
export function emojiActions() {
  return {
    getEmojiItemByMid: (_mid: string): { mid?: string; name?: string } | undefined => undefined,
  };
}

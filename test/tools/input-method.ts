import type { CDPSession, Page } from 'playwright-core';

const sessions = new WeakMap<Page, Promise<CDPSession>>();

const isInText = (): boolean =>
  document.activeElement?.matches('input, textarea, [contenteditable]') === true;

/**
 * Writes a word as an input method does: letter by letter, of which the characters come at the end. It sleeps
 * where there is no text to write in, so that a letter arrives there as it is.
 */
export async function compose(page: Page, letters: string, characters: string): Promise<void> {
  const opened = sessions.get(page) ?? page.context().newCDPSession(page);
  sessions.set(page, opened);
  const devtools = await opened;
  const press = (code: string) =>
    devtools.send('Input.dispatchKeyEvent', {
      type: 'rawKeyDown',
      windowsVirtualKeyCode: 229,
      key: 'Process',
      code,
    });
  let word = '';
  for (const letter of letters) {
    if (!(await page.evaluate(isInText))) {
      await page.keyboard.press(letter);
      continue;
    }
    await press(`Key${letter.toUpperCase()}`);
    word += letter;
    const caret = { selectionStart: word.length, selectionEnd: word.length };
    await devtools.send('Input.imeSetComposition', { text: word, ...caret });
  }
  if (!word) return;
  await press('Space');
  await devtools.send('Input.insertText', { text: characters });
}

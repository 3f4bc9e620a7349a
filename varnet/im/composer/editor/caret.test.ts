// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { areaCaret } from './caret';

// The awaited microtask matters: the area's focus handler only queues the restore, so the offset
// is still 0 until that runs. The 7 comes from the `input` event, which stored the selection at
// once.
it('stands where somebody typed before a dialog opened, however soon that was', async () => {
  document.body.innerHTML = '<div tabindex="0">see the file</div><input>';
  const [area, dialog] = document.body.children as unknown as [HTMLElement, HTMLInputElement];
  const caret = areaCaret(area);
  area.focus();
  getSelection()?.collapse(area.firstChild, 7);
  area.dispatchEvent(new InputEvent('input'));
  dialog.focus();
  getSelection()?.collapse(area.firstChild, 0);
  area.focus();
  await Promise.resolve();
  expect(getSelection()?.anchorOffset).toBe(7);
  caret.release();
});

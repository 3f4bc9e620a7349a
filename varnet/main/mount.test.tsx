// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { dropdown } from './mount';

// The count of two relies on a body that is empty at the start, as jsdom provides it.
test('each menu has a block of its own, and takes only that away', () => {
  const first = dropdown({ list: [{ text: 'Open' }] });
  dropdown({ list: [{ text: 'Close' }] });
  expect(document.body.children).toHaveLength(2);
  first?.close();
  expect(document.body.textContent).toBe('Close');
});

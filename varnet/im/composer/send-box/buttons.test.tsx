// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import { startStore } from '../../store/store.fake';

// The rendered elements and the page's state are shared by the whole file, so each test has to
// leave both empty.
afterEach(() => {
  cleanup();
  clearPage();
});

test('the menu of the ways to send closes once one was chosen', async () => {
  await startStore();
  // Loaded only now, because the module imports the store, which has to be started first.
  const { SendButtons } = await import('./buttons');
  const onHotKey = vi.fn();
  render(<SendButtons hotKey={null} onHotKey={onHotKey} submit={() => {}} />);
  const arrow = screen.getByTitle('发送方式');
  const isOpen = () => arrow.getAttribute('aria-expanded');
  fireEvent.click(arrow);
  await expect.poll(isOpen).toBe('true');
  fireEvent.click(screen.getByText('Ctrl+Enter 发送'));
  // 1 is `CONTROL`, the value behind the clicked entry.
  expect(onHotKey).toHaveBeenCalledWith(1);
  await expect.poll(isOpen).toBe('false');
});

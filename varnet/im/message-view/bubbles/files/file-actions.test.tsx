// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../../shared/page/page.fake';
import { startStore } from '../../../store/store.fake';

/**
 * Hoisted together with vi.mock, which runs before the imports; an ordinary constant would not
 * exist yet when the factory needs it.
 */
const host = vi.hoisted(() => ({
  isDesktop: true,
  downloadURL: vi.fn((_link: string) => true),
  openFile: vi.fn(async (_path: string) => true),
}));
// Lays the three fakes over the real default export, so its other members remain as they are.
vi.mock(import('../../../../shared/host/zx-funs'), async (load) => ({
  default: Object.assign((await load()).default, host),
}));

afterEach(() => {
  cleanup();
  clearPage();
  vi.clearAllMocks();
});

test('the host hears which file it must get', async () => {
  await startStore({ login: { uid: '1', downloadPath: '/saved' } });
  const { DownloadActions } = await import('./file-actions');
  render(<DownloadActions fid="7" name="a&b.pdf" size={9000} address="https://files/7" />);
  fireEvent.click(screen.getByText('下载'));
  // slice drops the "#". Parsing the rest shows that the "&" in the name was encoded and didn't
  // split the entry in two.
  const { hash } = new URL(host.downloadURL.mock.lastCall?.[0] ?? '');
  expect(Object.fromEntries(new URLSearchParams(hash.slice(1)))).toEqual({
    fid: '7',
    uid: '1',
    path: '/saved',
    filename: 'a&b.pdf',
    size: '9000',
  });
});

test('a card that calls a saved program a picture opens it for nobody who doesn’t agree', async () => {
  await startStore();
  const { SavedFileActions } = await import('./file-actions');
  // The card's name ends in .jpg, the saved path in .exe. The question must name the real file,
  // and cancelling must open nothing.
  render(<SavedFileActions fid="7" name="Holiday.jpg" savePath="/saved/setup.exe" />);
  const open = () => act(async () => void fireEvent.click(screen.getByText('打开文件')));
  await open();
  expect(host.openFile).not.toHaveBeenCalled();
  await screen.findByText(/setup\.exe/);
  await act(async () => void fireEvent.click(screen.getByText('取消')));
  expect(host.openFile).not.toHaveBeenCalled();
  // Asked anew after the refusal; only agreeing leads to the single call.
  await open();
  await act(async () => void fireEvent.click(screen.getByText('确定')));
  expect(host.openFile).toHaveBeenCalledExactlyOnceWith('/saved/setup.exe');
});

// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../../shared/page/page.fake';
import { startStore } from '../../../store/store.fake';

const host = vi.hoisted(() => ({ isDesktop: true, downloadURL: vi.fn((_link: string) => true) }));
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
  const { hash } = new URL(host.downloadURL.mock.lastCall?.[0] ?? '');
  expect(Object.fromEntries(new URLSearchParams(hash.slice(1)))).toEqual({
    fid: '7',
    uid: '1',
    path: '/saved',
    filename: 'a&b.pdf',
    size: '9000',
  });
});

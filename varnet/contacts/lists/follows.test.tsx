// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { clearPage, fakePage } from '../../shared/page/page.fake';

afterEach(() => {
  cleanup();
  clearPage();
});

// Person 9 is followed, but his data never comes. The renewal succeeds and the list stays empty,
// so load answers undefined, which has to end as a failure.
test('who follows somebody isn’t told that he follows nobody while the server is silent', async () => {
  fakePage({
    login: { uid: '1' },
    follows: ['9'],
    mainInfo: { currNav: { key: 'contact' } } as object,
    action: {
      renewals: { now: async () => ({ err_code: '0' }) },
      userInfo: { getUserData: async () => undefined, isUnanswered: () => true },
    } as never,
  });
  const { FollowList } = await import('./follows');
  render(<FollowList title="Followed" isOpen />);
  // Matches both possible texts, so the wait ends with either, and the expectation tells them
  // apart.
  const told = await screen.findByText(/加载失败|暂无/);
  expect(told.textContent).toContain('加载失败');
});

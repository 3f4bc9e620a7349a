// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react';
import { observable, runInAction } from 'mobx';
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../shared/page/page.fake';

afterEach(() => {
  cleanup();
  clearPage();
  vi.unstubAllGlobals();
});

const answered = (more = {}) => ({ err_code: '0', res: { err_code: '0' }, ...more });

test('after a broken line the groups are asked for when the user looks at them, and stay until then', async () => {
  // jsdom has no ResizeObserver, so an idle one stands in.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe(): void {}
      disconnect(): void {}
    },
  );
  // Has to be observable: useSeenLine reads the key while an observer renders, and a plain object
  // would change without a new render.
  const currNav = observable({ key: 'contact' });
  const groups = [{ group_id: '5', group_name: 'Chess', mem_type: '110' }];
  let arrive = (): void => {};
  const GoGetList = vi.fn(async () => {
    // Keeps the request open until the test calls arrive, so the screen can be checked while an
    // answer is pending. Each request replaces arrive with its own.
    await new Promise<void>((resolve) => (arrive = resolve));
    return answered({ groups: [...groups] });
  });
  const { bus } = fakePage({
    login: { uid: '1' },
    mainInfo: { currNav } as object,
    io: { group: { GoGetList } as never },
  });
  const { listenToModules } = await import('../events');
  const { MyGroupList } = await import('./groups');
  listenToModules();
  const goTo = (key: string) => act(async () => runInAction(() => (currNav.key = key)));
  const answer = () => act(async () => arrive());

  const { container } = render(<MyGroupList title="Groups" isOpen />);
  await answer();
  const shown = container.textContent;
  expect(shown).toContain('（1）');

  await goTo('message');
  // The line moves while another tab is in front. The seen line stays, so the count of requests is
  // still 1.
  await act(async () => bus.emit('pellinWebSocketRebirth'));
  expect(GoGetList).toHaveBeenCalledTimes(1);
  groups.push({ group_id: '6', group_name: 'Trip', mem_type: '110' });
  await goTo('contact');
  expect(GoGetList).toHaveBeenCalledTimes(2);
  // The second request is under way, yet the old list is still drawn instead of a loading sign.
  expect(container.textContent).toBe(shown);
  await answer();
  expect(container.textContent).toContain('（2）');
  // Leaving and returning on the same line isn't a reason to ask again, so the count stays at 2.
  await goTo('message');
  await goTo('contact');
  expect(GoGetList).toHaveBeenCalledTimes(2);
});

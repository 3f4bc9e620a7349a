// @vitest-environment jsdom
import { cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { choosePlace, fromHere } from '../../../shared/answers/here';
import { clearPage } from '../../../shared/page/page.fake';
import { startStore } from '../../store/store.fake';

// Unmounting comes first, so that the hook drops its pending edit and its listeners before the
// page is cleared.
afterEach(() => {
  cleanup();
  clearPage();
});

test('a user who quotes, edits or mentions stays, and waits no longer for another conversation', async () => {
  const { bus } = await startStore();
  const { useRequests } = await import('./requests');
  const { Waiting } = await import('../../opener/waiting');
  renderHook(() => useRequests(() => {}));
  const requests = [
    () =>
      bus.emit('msgQuote', {
        messageData: { type: '1', msg: {} },
        sessionData: { id: '5', type: '1' },
      }),
    () => bus.emit('msgReedit', {}),
    () => bus.emit('msgAtSelected', { uid: '5', name: '李四' }),
  ];
  // Each request goes out twice. With nothing opening, the hook must not choose a place, so the
  // check taken before still holds. With a conversation waiting to open, it must choose one, and
  // that conversation is no longer wanted.
  for (const request of requests) {
    const isStillHere = fromHere();
    request();
    expect(isStillHere()).toBe(true);
    const waiting = new Waiting({ sessionId: '7' }, choosePlace());
    request();
    expect(waiting.isWanted).toBe(false);
  }
});

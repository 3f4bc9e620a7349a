// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { type Delivery, deliver } from './deliver';

/**
 * What opening each conversation answers, by session id. "open" and "muted" both open; "asked"
 * stands for no answer at all.
 */
const answers: Record<string, unknown> = {
  open: { res: { err_code: '0' } },
  muted: { res: { err_code: '0' } },
  lost: { res: { err_code: '-5' } },
  stranger: { res: { err_code: '-502' } },
  asked: undefined,
};
/**
 * Vitest moves `vi.mock` above the imports, so the mock that its factory hands out must be hoisted
 * as well.
 */
const sendMessages = vi.hoisted(() => vi.fn());
vi.mock(import('../send'), () => ({ sendMessages }));
vi.mock('../opener', () => ({
  openOrCreateSession: async ({ sessionId }: { sessionId: string }) => answers[sessionId],
}));

// The warning is drawn into the body, where the next test would still find it.
afterEach(() => {
  sendMessages.mockReset();
  document.body.replaceChildren();
});

const messages = ['a', 'b'].map((value) => ({ messageType: '1', value }));
const send = async (isOver: boolean, ...ids: string[]): Promise<Delivery> => {
  const delivery = { isSent: false, isOver };
  await deliver(
    ids.map((sessionId) => ({ sessionId })),
    messages,
    delivery,
  );
  return delivery;
};

test('sending waits for no link, and names the conversations that couldn’t be opened', async () => {
  // This promise never settles: if `deliver` waited for it, the test would run into its time
  // limit.
  sendMessages.mockReturnValue(new Promise(() => {}));
  expect(await send(false, 'lost', 'open', 'stranger', 'asked')).toMatchObject({ isSent: true });
  expect(sendMessages.mock.calls.map(([{ sessionId, value }]) => sessionId + value)).toEqual([
    'opena',
    'openb',
  ]);
  await vi.waitFor(() => expect(document.body.textContent).toBe('未能发送给：lost'));
});

test('a refused message doesn’t count as sent, and none is sent once the dialog is closed', async () => {
  // An async function runs at once up to its first `await`, so the refusal arrives before
  // `deliver` reads `isTaken`.
  sendMessages.mockImplementation(async ({ onRefused }) => onRefused());
  expect(await send(false, 'muted')).toMatchObject({ isSent: false });
  sendMessages.mockClear();
  await send(true, 'open');
  expect(sendMessages).not.toHaveBeenCalled();
});

// @vitest-environment jsdom
import { screen, waitFor } from '@testing-library/dom';
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../../shared/page/page.fake';

afterEach(clearPage);

test('a message is put aside with a reminder only when the user wants one, and a refusal keeps the dialog', async () => {
  // The first save is refused and the second accepted, so one dialog goes through both outcomes.
  const addDealLater = vi.fn().mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  fakePage({ login: { uid: '1' }, action: { msgTrain: { addDealLater } } });
  const { showAddDealLaterModal } = await import('./add-later');
  // The expected text shows the sender's name put in front and `&lt;` decoded to `<`.
  const msg = { r: { type: '1' }, u: { uid: '9', n: 'Li' }, dt: [{ txt: { v: 'a：b &lt; c' } }] };
  const message = { type: '1', serverId: '7', msg };
  showAddDealLaterModal(message, { id: '21', type: '2' });
  expect(screen.getByRole('dialog').textContent).toContain('Li：a：b < c');

  const ok = screen.getByText('确定');
  ok.click();
  // The switch is still off, so the third argument, the reminder time, has to be undefined.
  await waitFor(() =>
    expect(addDealLater).toHaveBeenCalledWith(message, expect.anything(), undefined),
  );
  // The button works again only after the refusal has been handled, and finding it shows that the
  // dialog stayed.
  await waitFor(() => expect(screen.getByText('确定').closest('button')?.disabled).toBe(false));
  screen.getByRole('switch').click();
  await waitFor(() => screen.getByDisplayValue(/^\d{4}-/));
  screen.getByText('确定').click();
  // In seconds, like the argument. The picker starts at the time fixed when the dialog opened, a
  // little earlier than this one, hence the tolerance.
  const soon = Date.now() / 1000 + 5 * 60;
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  expect(Math.abs(addDealLater.mock.lastCall?.[2] - soon)).toBeLessThan(30);
});

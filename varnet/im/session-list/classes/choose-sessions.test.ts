// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import type { PickerRequest } from '../../pickers';
import { emptyDisk, startStore } from '../../store/store.fake';

/**
 * `vi.mock` is moved above the imports, so the function that its factory uses has to be hoisted as
 * well.
 */
const chooseAny = vi.hoisted(() => vi.fn<(request: PickerRequest) => void>());
vi.mock(import('../../pickers'), () => ({ chooseAny }));

beforeEach(emptyDisk);
afterEach(clearPage);

test('members that the picker can’t show stay in their class', async () => {
  const updateConvCls = vi.fn();
  const { action } = await startStore({ action: { msgTrain: { updateConvCls } } });
  // Only these two are in the store; "8" and "9" of the class below are unknown to it.
  for (const id of ['2', '3']) action.session.update({ key: id, value: { id, type: '1' } });
  const { chooseConvClassSessions } = await import('./choose-sessions');
  const one = { id: '170000', conversations: ['8', '2', '9'] };

  // Just "2" is offered as selected. It isn't chosen again and leaves, "3" joins, and "9", both
  // kept and chosen, is there once: 8, 9, 3.
  chooseAny.mockImplementationOnce(({ onCallback, selectedUsers }) => {
    expect(selectedUsers).toMatchObject([{ key: '2', name: '2', path: [{ itemType: 'user' }] }]);
    onCallback({ buttonType: 'ok', conversations: [{ chatId: '3' }, { chatId: '9' }] });
  });
  await chooseConvClassSessions(one);
  expect(updateConvCls).toHaveBeenCalledExactlyOnceWith('170000', {
    conversations: ['8', '9', '3'],
  });

  chooseAny.mockImplementationOnce(({ onCallback }) => onCallback({ buttonType: 'cancel' }));
  await chooseConvClassSessions(one);
  // Still the one call from above: cancelling stores nothing.
  expect(updateConvCls).toHaveBeenCalledOnce();
});

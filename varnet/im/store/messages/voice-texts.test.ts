// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import { emptyDisk, startStore } from '../store.fake';

beforeEach(emptyDisk);
afterEach(clearPage);

async function start() {
  // Counts how often a voice really goes to recognition, as opposed to being answered from what is
  // remembered.
  const audioToText = vi.fn(async (_fid: string) => '我在楼下');
  const { action, state } = await startStore({ action: { file: { audioToText } } });
  // Both messages must exist first, because a state set for an unknown id is dropped.
  for (const id of ['1', '2']) action.message.messageUpdate(id, { type: '5', msg: {} });
  const words = (id: string) => state.message.messageInfo.get(id)?.audio2txt;
  return {
    ...action.message,
    audioToText: action.message.audioToText,
    recognise: audioToText,
    words,
  };
}

test('a voice is written down once, wherever it was sent', async () => {
  const { audioToText, recognise, words } = await start();
  // The second call finds message 1 already loading and returns at once, so both together ask
  // once.
  await Promise.all([audioToText('1', '7'), audioToText('1', '7')]);
  // Another message with the same file id 7 gets its words from the remembered texts.
  await audioToText('2', '7');
  expect(words('2')).toEqual({ state: 'ok', text: '我在楼下' });
  expect(recognise).toHaveBeenCalledTimes(1);
});

test('who gives up waiting hears no more of it, and a failure can be tried again', async () => {
  const { audioToText, recognise, words, setAudioTxtState } = await start();
  const waiting = audioToText('1', '7');
  // Hiding the words ends the loading state, so the answer that comes afterwards no longer shows.
  setAudioTxtState('1', '');
  await waiting;
  expect(words('1')).toEqual({ state: '', text: '' });

  // The next voice is file 8, because the words of file 7 were remembered although nobody waited
  // for them, and this rejection would never be used.
  recognise.mockRejectedValueOnce('没有识别到文字内容');
  await audioToText('1', '8');
  expect(words('1')?.state).toBe('err');
  const told = '转文字失败（没有识别到文字内容）';
  await vi.waitFor(() => expect(document.body.textContent).toContain(told));
  // A failure isn't remembered, so the same file is asked for again and now succeeds.
  await audioToText('1', '8');
  expect(words('1')?.state).toBe('ok');
});

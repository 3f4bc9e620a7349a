// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { startStore } from '../../store/store.fake';

// The store is started before the module is imported, since that module uses it. Of three drafts,
// the first keeps its edit; the second gives up the edit's words for those laid aside; the third
// keeps its text, but as a new message because its edit has `sent`.
test('a draft goes on with its edit, unless that lies with its message or an earlier version has kept two texts in it', async () => {
  const { action } = await startStore();
  const { draftOf } = await import('./of-session');
  const draft = { txt: 'tea', msgs: [{ key: 'txt', val: 'tea' }], at: [], quote: null };
  const modifyInfo = { id: '7', order: '1', r: {}, u: {}, replaces: [9] };
  action.session.updateDrafts('5', { ...draft, modifyInfo });
  expect(await draftOf('5')).toMatchObject({ txt: 'tea', modifyInfo });
  const aside = { ...draft, txt: 'milk' };
  action.session.updateDrafts('5', { ...draft, modifyInfo, isKept: true, aside });
  expect(await draftOf('5')).toMatchObject({ txt: 'milk', modifyInfo: null });
  action.session.updateDrafts('5', { ...draft, modifyInfo: { ...modifyInfo, sent: draft } });
  expect(await draftOf('5')).toMatchObject({ txt: 'tea', modifyInfo: null });
});

// @vitest-environment jsdom
import type { DataSource, SelectionEntry } from 'component-kit';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { provideEscStack } from '../../../../test/esc-stack';
import { settle } from '../../../../test/settle';
import { page } from '../../config/page';
import { preselected } from './preselected';
import { SourceTree } from './wrapper';

/**
 * Only user '1' is known, 'd' is found as a department whatever is asked, and no group is ever
 * found.
 */
const source = () =>
  ({
    initData: vi.fn(async () => [{ key: '0', name: 'Corp' }]),
    getUserInfo: vi.fn(async ({ users }) =>
      users.includes('1') ? [{ key: '1', name: 'Li Si', itemType: 'user' as const }] : [],
    ),
    getDeptInfo: vi.fn(async () => [{ key: 'd', name: 'Sales', itemType: 'dept' as const }]),
    getGroupInfo: vi.fn(async () => []),
    onExpand: vi.fn(),
    getSearch: vi.fn(),
  }) satisfies DataSource;

test('a screen that makes the same lists anew with each redraw loads nothing again', async () => {
  const api = source();
  // Both `init` and the list of keys are new arrays at each call, so only a comparison by content
  // can tell that nothing changed.
  const screen = (visible: boolean, ...keys: string[]) => (
    <SourceTree api={api} visible={visible} init={[{ key: '0' }]} selectedList={keys} />
  );
  const { redraw } = draw(screen(false, '1'));
  await settle();
  // A hidden picker loads nothing; the first visible drawing does.
  expect(api.initData).not.toHaveBeenCalled();
  redraw(screen(true, '1'));
  await settle();
  redraw(screen(true, '1'));
  await settle();
  expect(api.initData).toHaveBeenCalledOnce();
  expect(api.getUserInfo).toHaveBeenCalledOnce();
  await vi.waitFor(() =>
    expect(document.querySelector('.tree-selected-name')?.textContent).toBe('Li Si'),
  );
  // A further key is a real change, so the chosen entries are looked up a second time.
  redraw(screen(true, '1', '2'));
  await settle();
  expect(api.getUserInfo).toHaveBeenCalledTimes(2);
});

test.each([true, false])(
  'Esc closes a picker (page with a list of what it closes: %s)',
  async (hasList) => {
    // Both ways of closing are tried in each run, the key event and the list, and together they
    // may call `onClose` just once.
    const esc = provideEscStack();
    // Without the list, only the key event can close the picker.
    if (!hasList) page._zxEscEvent = undefined;
    const onClose = vi.fn();
    draw(<SourceTree api={source()} visible onClose={onClose} />);
    await settle();
    const key = { key: 'Escape', bubbles: true };
    document.querySelector('.tree-main')?.dispatchEvent(new KeyboardEvent('keydown', key));
    await esc.press();
    expect(onClose).toHaveBeenCalledOnce();
  },
);

test('entries without a name are looked for as users, departments and groups', async () => {
  // The given type is no more than a hint: 'd' says user but is found as a department.
  const given: (string | SelectionEntry)[] = [
    '1',
    { key: 'd', type: 'user' },
    { key: 'x', type: 'group' },
    { key: '3', type: 'session', name: 'as given' },
  ];
  // What nobody knows, like 'x', stays in its place with its key, and an entry with a name keeps
  // that.
  expect(await preselected(source(), given)).toMatchObject([
    { key: '1', name: 'Li Si', path: [{ itemType: 'user' }] },
    { key: 'd', name: 'Sales', path: [{ itemType: 'dept' }] },
    { key: 'x' },
    { key: '3', name: 'as given' },
  ]);
  // The caller's own list must stay as it was, with its plain text.
  expect(given[0]).toBe('1');
});

test('the picker’s own bundle has the pickers with a data source, too', async () => {
  // Stands in for the global object to which the two entries add their pickers.
  const alone = {};
  vi.stubGlobal('KVtree', alone);
  await import('../../entry/tool-tree-varnet');
  await import('../../entry/tool-tree-pc-management');
  // The keys follow the order of the imports above.
  expect(Object.keys(alone)).toEqual(['WebIm', 'Backstage']);
  vi.unstubAllGlobals();
});

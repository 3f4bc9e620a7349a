// @vitest-environment jsdom
import { screen } from '@testing-library/dom';
import { act, type ReactNode } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../page/page.fake';
import { AppCheckbox } from './app-checkbox';
import { confirmDialog, promptDialog } from './dialogs';
import { IScroll } from './i-scroll';
import { PanelMenu } from './panel-menu';
import { placeTip } from './panel-tooltip';
import { placeMenu } from './right-menus/place';
import { SwitchButton } from './switch-button';
import { Tabs } from './tabs';
import { UserAvatar } from './user-avatar';
import { DarkWatermarkOrNull, getContentsArr, isEnable } from './watermark-helpers';

// Tells React that updates are wrapped in `act` here.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });

let root: Root;
let box: HTMLElement;

beforeEach(() => {
  box = document.body.appendChild(document.createElement('div'));
  root = createRoot(box);
});
// Unmounting comes first, so that effects clean up while their elements are still in the page;
// then whatever was added outside the root goes too.
afterEach(async () => {
  await act(async () => root.unmount());
  document.body.replaceChildren();
  clearPage();
});

/**
 * Draws into the same root each time, so a second call in a test updates the mounted component and
 * keeps its state, unless the key differs.
 */
const draw = (content: ReactNode) => act(async () => root.render(content));
/**
 * Throws instead of returning null, which also lets `vi.waitFor` try again until the element is
 * there.
 */
const find = (selector: string) => {
  const element = document.querySelector<HTMLElement>(selector);
  if (!element) throw new Error(`No ${selector}`);
  return element;
};
const click = (selector: string) => act(async () => find(selector).click());

// Each way is tried after a click on the mask. That click must leave the question open, or the
// next one would find no button.
test.each([
  ['.kv-modal--footer :nth-child(2)', 'enter'],
  ['.kv-modal--footer :nth-child(1)', 'cancel'],
  ['.kv-modal--close', 'cancel'],
] as const)('%s answers a question with %s', async (way, expected) => {
  let answer: Promise<string> | undefined;
  // The promise is only stored inside `act`: awaiting it there would never end, since it settles
  // with a click that comes later.
  await act(async () => {
    answer = confirmDialog({ zIndex: 8002 });
  });
  expect(find('.kv-mask').style.zIndex).toBe('8002');
  await click('.kv-mask');
  await click(way);
  expect(await answer).toBe(expected);
});

// Logging out settles the open question as "cancel", so a caller that waits for it goes on without
// a yes.
test('a question goes with the login, and nobody has said yes', async () => {
  const { bus } = fakePage();
  let answer: Promise<string> | undefined;
  await act(async () => {
    answer = confirmDialog({});
  });
  await act(async () => bus.emit('logout'));
  expect(await answer).toBe('cancel');
  expect(document.querySelector('.kv-modal')).toBeNull();
});

// With `btnType: 'know'` the first button counts as cancelling: `onCancel` gets "cancel" and
// `onEnter` isn't called.
test('a question with callbacks calls the one that fits', async () => {
  const onEnter = vi.fn();
  const onCancel = vi.fn();
  await act(async () => confirmDialog({ btnType: 'know', onEnter, onCancel }));
  await click('.kv-modal--footer :nth-child(1)');
  expect([onEnter.mock.calls, onCancel.mock.calls]).toEqual([[], [['cancel']]]);
});

test('a prompt answers with the text typed so far, however it is left', async () => {
  let answer: Promise<unknown> | undefined;
  await act(async () => {
    answer = promptDialog({ message: 'name', value: 'a' });
  });
  const field = find('.kv-input') as HTMLInputElement;
  await act(async () => {
    // React remembers the value set through the field's own setter and ignores an `input` event
    // that brings no change. The prototype's setter goes around that memory, so the event counts
    // as typing.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, 'ab');
    field.dispatchEvent(new Event('input', { bubbles: true }));
  });
  await click('.kv-modal--close');
  expect(await answer).toEqual({ buttonIndex: '-1', isEnter: false, value: 'ab' });
});

// In the second case 590 + 200 is over 600, so the menu goes above: 590 - 200 - 27 = 363, and
// sideways 790 - 160 = 630. In the third, 590 - 700 would be negative, so the top is held at 3,
// and the left of 1 is raised to 3 as well.
test('a menu flips where it would leave the page, but never over its other edge', () => {
  const page = { width: 800, height: 600 };
  const menu = { width: 160, height: 200 };
  expect(placeMenu({ top: 100, left: 100 }, menu, page)).toEqual({ top: 100, left: 100 });
  expect(placeMenu({ top: 590, left: 790 }, menu, page, -27)).toEqual({ top: 363, left: 630 });
  expect(placeMenu({ top: 590, left: 1 }, { width: 160, height: 700 }, page)).toEqual({
    top: 3,
    left: 3,
  });
});

test('the context menu is one for the page', async () => {
  const { bus, esc } = fakePage();
  // The menu is kept on `globalThis` and in its module. Both are cleared before the import, so
  // that the menu belongs to this test's fake page.
  vi.resetModules();
  globalThis.__zxRightMenus__ = undefined;
  const { RightMenus } = await import('./right-menus');
  const onClick = vi.fn();
  const onHide = vi.fn();
  const callback = vi.fn();
  // Two groups: the entries of the first have their own `onClick`, while the one in the second has
  // none and falls to the menu's `callback`. Its empty title is drawn as "-".
  const list = [
    [
      { title: 'copy', onClick },
      { title: 'save', disable: true, onClick },
    ],
    [{ title: '' }],
  ];
  const open = () =>
    act(async () => RightMenus.show({ top: 1, left: 1, list, callback, id: 7, onHide }));

  await open();
  expect(find('.panel-right-bar').textContent).toBe('copysave-');
  // A disabled entry closes the menu and reports `onHide`, but its `onClick` isn't called.
  await click('.right-menus-item.disable');
  expect(onClick).not.toHaveBeenCalled();
  expect(document.querySelector('.sys-menus-container')).toBeNull();
  expect(onHide).toHaveBeenCalledTimes(1);

  await open();
  await click('.panel-menu-box:last-of-type .right-menus-item');
  expect(callback).toHaveBeenCalledWith(list[1]?.[0], 7);

  await open();
  await act(async () => esc.press());
  expect(document.querySelector('.sys-menus-container')).toBeNull();
  // The menu has given back its hold on Esc; one left over would catch the key after the menu is
  // gone.
  expect(esc.held).toEqual([]);

  await open();
  await act(async () => bus.emit('logout'));
  expect(document.querySelector('.sys-menus-container')).toBeNull();
  // Four openings ended in four ways, by a disabled entry, an entry, Esc and logout, and each told
  // `onHide` once.
  expect(onHide).toHaveBeenCalledTimes(4);
});

test('who gives up a word in an input method keeps the form above the page', async () => {
  fakePage();
  vi.resetModules();
  globalThis.__zxRightMenus__ = undefined;
  const { RightMenus } = await import('./right-menus');
  await act(async () => RightMenus.show({ top: 1, left: 1, content: <input /> }));
  const press = (isComposing: boolean) =>
    act(async () => {
      // While a word is being composed, Esc belongs to the input method and only drops that word.
      // The event bubbles, so that listeners above the field get it.
      const key = { key: 'Escape', bubbles: true, isComposing };
      find('.panel-right-bar input').dispatchEvent(new KeyboardEvent('keydown', key));
    });
  await press(true);
  expect(document.querySelector('.sys-menus-container')).not.toBeNull();
  await press(false);
  expect(document.querySelector('.sys-menus-container')).toBeNull();
});

test('a panel menu tells its caller and is gone', async () => {
  const { esc } = fakePage();
  const callback = vi.fn();
  // The menu gets an element of its own as `root`, because it removes that element when it closes.
  const block = document.body.appendChild(document.createElement('div'));
  // The entry with `visible: false` isn't drawn, so the list's text is only "a".
  const list = [
    { text: 'a', id: 1 },
    { text: 'b', visible: false },
  ];
  await draw(<PanelMenu list={list} callback={callback} root={block} />);
  expect(find('.panel-meun-list').textContent).toBe('a');
  await click('.panel-meun-list button');
  expect(callback).toHaveBeenCalledWith(list[0]);
  expect(block.isConnected).toBe(false);
  expect(esc.held).toEqual([]);
});

test('a pane is built when it is first shown, and stays', async () => {
  const callback = vi.fn();
  // Without a key the first pane is active. Keys count from 1, so the click on the third title
  // reports 3.
  const panes = (key?: number) => (
    <Tabs defaultActiveKey={key} callback={callback}>
      {['a', 'b', 'c'].map((name) => (
        <Tabs.TabPane key={name} title={name}>
          <p id={name} />
        </Tabs.TabPane>
      ))}
    </Tabs>
  );
  const built = () => [...document.querySelectorAll('p')].map(({ id }) => id).join('');
  await draw(panes());
  expect(built()).toBe('a');
  await click('.item-title:nth-child(3)');
  // "b" was never shown and isn't built, while "a" stays in the document behind "c".
  expect(built()).toBe('ac');
  expect(callback.mock.calls).toEqual([[3]]);
  // Drawing again with the same default keeps the pane the user chose.
  await draw(panes());
  expect(find('.item-content.active').innerHTML).toContain('id="c"');
  // A changed default moves the active pane, but `callback` stays quiet: it reports what the user
  // does, not what the owner sets.
  await draw(panes(2));
  expect(find('.item-content.active').innerHTML).toContain('id="b"');
  expect(callback).toHaveBeenCalledOnce();
});

test('switch and check box follow the user, then their owner', async () => {
  const onSwitch = vi.fn();
  const onCheck = vi.fn();
  const owner = (checked: boolean) => (
    <>
      <SwitchButton checked={checked} onChange={onSwitch} />
      <AppCheckbox checked={checked} onChange={onCheck} />
    </>
  );
  // Where the DOM lacks the `ariaChecked` property, the attribute is read instead.
  const state = () => [
    find('.switch-wrap').ariaChecked ?? find('.switch-wrap').getAttribute('aria-checked'),
    String((find('input') as HTMLInputElement).checked),
  ];
  await draw(owner(true));
  // The owner still says true, yet both turn off at once, without waiting for a new value.
  await click('.switch-wrap');
  await click('input');
  expect(state()).toEqual(['false', 'false']);
  expect([onSwitch.mock.calls[0]?.[0], onCheck.mock.calls[0]?.[0]]).toEqual([false, false]);
  // The owner's value is the same as before, and drawing it again still overrides what the user
  // clicked.
  await draw(owner(true));
  expect(state()).toEqual(['true', 'true']);
});

test('a list loads once at a time, and again after a failure', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let fail = () => {};
  // Each call puts its own reject into `fail`, so the test decides when the load under way breaks
  // off.
  const load = vi.fn(() => new Promise((_, reject) => (fail = () => reject(new Error('offline')))));
  await draw(<IScroll showFooter onScrollToBottom={load} />);
  // jsdom lays nothing out and sizes are 0, so a scroll event is enough to reach the bottom. Both
  // events come before the loading state is drawn, so the second has to be held back without it.
  await act(async () => {
    find('.scroll').dispatchEvent(new Event('scroll'));
    find('.scroll').dispatchEvent(new Event('scroll'));
  });
  expect(load).toHaveBeenCalledOnce();
  expect(find('.panel-iscroll-loading').textContent).toContain('加载中');
  await act(async () => fail());
  // The failed load has freed the list, so the button can start another one.
  await click('.load-more');
  expect(load).toHaveBeenCalledTimes(2);
});

// Below the anchor the top is 100 + 20 + 5 = 125. The anchor's middle is at 10, so a centred hint
// would start at -40; it is held at 4, and the arrow moves to 10 - 4 = 6. With room on both sides
// the middle is 410, which gives left 360 and the arrow at 50, half the hint's width.
test('a hint stays inside the window, its arrow at the anchor', () => {
  const anchor = { left: 0, top: 100, width: 20, height: 20 };
  const tip = { width: 100, height: 30 };
  expect(placeTip(anchor, tip, 'bottom', 800)).toEqual({ top: 125, left: 4, arrow: 6 });
  expect(placeTip({ ...anchor, left: 400 }, tip, 'top', 800)).toEqual({
    top: 65,
    left: 360,
    arrow: 50,
  });
});

test('an avatar never shows the picture of somebody it no longer stands for', async () => {
  // Keeps the resolver of each request under its user id, so that the answers can come in any
  // order.
  const answers: Record<string, (answer: { url: string }) => void> = {};
  const getUserLogo = ({ fuid }: { fuid: string }) =>
    new Promise<{ url: string }>((resolve) => {
      answers[fuid] = resolve;
    });
  // With a `uid`, the address is looked up under the person and not under the file, so
  // "cached.png" isn't used and both avatars ask the server.
  fakePage({ action: { userInfo: { getUserLogo } }, avatars: { f: { url: 'cached.png' } } });
  // Every picture loads at once here.
  vi.spyOn(HTMLImageElement.prototype, 'src', 'set').mockImplementation(function (
    this: HTMLImageElement,
    src,
  ) {
    // The replaced setter has to write the attribute itself. `onload` is called in a microtask, so
    // a handler assigned right after `src` still gets it.
    this.setAttribute('src', src);
    queueMicrotask(() => this.onload?.(new Event('load')));
  });
  await draw(<UserAvatar type="1" uid="1" avatar="f" />);
  await draw(<UserAvatar type="1" uid="2" avatar="f" />);
  // The later request is answered first. When "one.png" arrives, its `counts()` is false because
  // user 2 has started a newer look, so it is dropped.
  await act(async () => answers['2']?.({ url: 'two.png' }));
  await act(async () => answers['1']?.({ url: 'one.png' }));
  expect(find('.ulogo').getAttribute('src')).toBe('two.png');
  // Two people may have the same picture.
  await draw(<UserAvatar type="1" uid="4" url="two.png" />);
  expect(find('.ulogo').getAttribute('src')).toBe('two.png');
  // Another person with neither address nor file: the old picture goes at once, without the
  // one-second grace.
  await draw(<UserAvatar type="1" uid="3" />);
  expect(document.querySelector('.default-ulogo')).not.toBeNull();
  // Nobody has another's face for long, also when his own doesn't come.
  await draw(<UserAvatar type="1" uid="4" url="two.png" />);
  await draw(<UserAvatar type="1" uid="5" avatar="g" />);
  // The request for user 5 is never answered, so the old face goes after `STALE_MS`, one second.
  // The empty `act` lets React draw in between, and `find` throws until the icon is there.
  await vi.waitFor(async () => {
    await act(async () => {});
    find('.default-ulogo');
  }, 10_000);
  // Puts the real `src` setter back for the tests that follow.
  vi.restoreAllMocks();
});

// The default icon takes the name as its label, so the person can be found by it as with a
// picture.
test('an avatar is called as whom it stands for, also without a picture', async () => {
  await draw(<UserAvatar type="1" uid="9" name="李四" />);
  expect(screen.getByRole('img', { name: '李四' }).tagName).toBe('svg');
});

test('the watermark follows the organisation, and takes in nothing but a picture', async () => {
  // Without a login the fixed texts stand in. The third line is the day and is left out, since it
  // changes.
  expect(getContentsArr().slice(0, 2)).toEqual(['nameUndefined', 'accountUndefined']);
  const styles = find('#watermark_style'); // the kit keeps it
  const blind = (text: string) => ({
    corp_conf: { water_mark: '1', water_mark_conf: { blind: text } },
  });
  // The quote and brackets would end the style rule early. `BASE64` doesn't match them, so nothing
  // is added, and the style element isn't marked as used.
  fakePage({ company: blind('x")}body{display:none'), login: { name: '张三', account: 'zs' } });
  expect([isEnable(), getContentsArr()[0]]).toEqual([true, '张三']);
  await draw(<DarkWatermarkOrNull />);
  expect(styles.textContent).toBe('');
  fakePage({ company: blind('aGk=') });
  // A new key mounts the component afresh, so it reads the new company data. The first rule was
  // refused, so this one still counts.
  await draw(<DarkWatermarkOrNull key="2" />);
  expect(styles.textContent).toContain('base64,aGk="');
});

// @vitest-environment jsdom
import { createRef } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { click, draw, exists } from '../../../../test/draw';
import { provideEscStack } from '../../../../test/esc-stack';
import { settle } from '../../../../test/settle';
import { page } from '../../config/page';
import { Menu } from '../menu';
import { Modal } from '../modal';
import { Dropdown, type DropdownHandle, type DropdownProps } from './index';

/**
 * Each test gets a new stack, so Esc handlers held by an earlier test don't take part.
 */
let esc = provideEscStack();
beforeEach(() => {
  esc = provideEscStack();
  // Set back to 0 each time, since one test below also runs with 1, which turns the animations
  // off.
  page._wvq_close_anim = 0;
});

const onVisibleChange = vi.fn<(visible: boolean) => void>();
/**
 * Returns the reports since the last call and forgets them, so each expectation covers only the
 * steps just before it.
 */
const reports = () => {
  const seen = onVisibleChange.mock.calls.map(([visible]) => visible);
  onVisibleChange.mockClear();
  return seen;
};

const menu = (onPick?: () => void) => (
  <Menu>
    <Menu.Item onClick={onPick}>entry</Menu.Item>
  </Menu>
);

/**
 * `props` are spread last, so a test can replace the menu and the reporter.
 */
const dropdown = (props: DropdownProps) => (
  <Dropdown overlay={menu()} onVisibleChange={onVisibleChange} {...props}>
    <button type="button">anchor</button>
  </Dropdown>
);

/**
 * An overlay within an `inert` element counts as closed, even while it is still in the document.
 */
const OPEN = '.kv-dropdown--overlay:not([inert] *)';

/**
 * Returns the result of `dispatchEvent`: false if a handler prevented the default, so that the
 * platform's menu would not appear. A selector that matches nothing gives false as well.
 */
async function rightClick(selector: string, at: MouseEventInit = {}): Promise<boolean> {
  const event = new MouseEvent('contextmenu', { bubbles: true, cancelable: true, ...at });
  const shown = document.querySelector(selector)?.dispatchEvent(event) ?? false;
  await settle();
  return shown;
}

it('opens and closes by clicks on the anchor', async () => {
  draw(dropdown({ trigger: 'click' }));
  await click('button');
  expect(exists(OPEN)).toBe(true);
  await click('button');
  expect(exists(OPEN)).toBe(false);
  expect(reports()).toEqual([true, false]);
});

it.each([0, 1])('lets an entry do its work, then closes (animations off: %s)', async (off) => {
  page._wvq_close_anim = off;
  // The entry and the drop-down write to the same list, which shows who came first.
  const order: string[] = [];
  draw(
    dropdown({
      trigger: 'click',
      defaultVisible: true,
      overlay: menu(() => order.push('entry')),
      onVisibleChange: (visible) => order.push(String(visible)),
    }),
  );
  await click('.kv-menu--item');
  expect(order).toEqual(['entry', 'false']);
});

it('closes by a click elsewhere, also where that click is stopped', async () => {
  const { redraw } = draw(null);
  redraw(
    <Modal visible title="Dialog">
      <p>elsewhere</p>
      {dropdown({ trigger: 'click' })}
    </Modal>,
  );
  await click('.kv-dropdown button');
  expect(exists(OPEN)).toBe(true);
  await click('p');
  // The second click finds the drop-down closed already and must not be reported again.
  await click('p');
  expect(exists(OPEN)).toBe(false);
  expect(reports()).toEqual([true, false]);
});

it('Esc closes the one opened last, and leaves alone the one that wants none of it', async () => {
  const screen = ['a', 'b', 'c'].map((id) => (
    <Dropdown
      key={id}
      trigger="click"
      defaultVisible
      className={id}
      overlay={id}
      overlayProps={{ className: `over-${id}` }}
      disabledEscEvt={id === 'c'}
    />
  ));
  draw(screen);
  // The last one, c, has `disabledEscEvt`, so the first press goes past it to b and leaves a open.
  await esc.press();
  expect(exists('.over-b:not([inert] *)')).toBe(false);
  expect(exists('.over-a:not([inert] *)')).toBe(true);
  await esc.press();
  // The press before this one closes a. This one finds nothing left to close, and c must still
  // stay open.
  await esc.press();
  expect(exists('.over-a:not([inert] *)')).toBe(false);
  expect(exists('.over-c:not([inert] *)')).toBe(true);
});

it('follows `visible` when it is given, and still reports what the user asked for', async () => {
  const { redraw } = draw(dropdown({ trigger: 'click', visible: false }));
  await click('button');
  expect(exists(OPEN)).toBe(false);
  // The click asked for opening and was reported, but `visible` is false and decides alone.
  expect(reports()).toEqual([true]);
  redraw(dropdown({ trigger: 'click', visible: true }));
  // The same the other way round: a click elsewhere asks for closing, while `visible` holds the
  // drop-down open.
  document.body.click();
  await settle();
  expect(exists(OPEN)).toBe(true);
  expect(reports()).toEqual([false]);
});

it('stands in its place before the page is painted', async () => {
  const { redraw } = draw(dropdown({ visible: false }));
  redraw(dropdown({ visible: true }));
  // Waits for a microtask only, which runs before the browser can paint. A longer wait would also
  // let a late placement pass.
  await Promise.resolve();
  // jsdom does no layout and measures each box as 0, so '0px' is the computed place; without one,
  // `top` would be empty.
  expect(document.querySelector<HTMLElement>(OPEN)?.style.top).toBe('0px');
});

it('opens at the pointer by a right-click, in place of the platform’s menu', async () => {
  draw(dropdown({ trigger: 'contextMenu' }));
  // Reads the place from the open overlay's own style. With nothing open, both values are
  // undefined.
  const place = () => {
    const { left, top } = document.querySelector<HTMLElement>(OPEN)?.style ?? {};
    return [left, top];
  };
  // False means that the platform's menu was held back.
  expect(await rightClick('button', { clientX: 300, clientY: 400 })).toBe(false);
  expect(place()).toEqual(['300px', '400px']);
  // A right-click inside the menu must not move it to 310, 410, while one on the anchor, further
  // down, does move the open menu.
  await rightClick('.kv-menu--item', { clientX: 310, clientY: 410 });
  expect(place()).toEqual(['300px', '400px']);
  await rightClick('button', { clientX: 20, clientY: 30 });
  expect(place()).toEqual(['20px', '30px']);
  // Elsewhere the platform's menu may appear, hence true, and the drop-down closes.
  expect(await rightClick('body')).toBe(true);
  expect(exists(OPEN)).toBe(false);
});

it('can be opened and closed from outside', async () => {
  const ref = createRef<DropdownHandle>();
  // No child is given as an anchor; the handle alone opens and closes it.
  draw(<Dropdown ref={ref} overlay="more" />);
  ref.current?.dom?.onSetOverlay(true);
  await settle();
  expect(exists(OPEN)).toBe(true);
  ref.current?.dom?.hide();
  await settle();
  expect(exists(OPEN)).toBe(false);
});

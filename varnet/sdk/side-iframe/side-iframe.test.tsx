// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, type FakeEscStack, fakePage } from '../../shared/page/page.fake';
import { SideIframe, type SideIframeProps } from './index';

let esc: FakeEscStack;
const onClose = vi.fn();

// `onClose` is one mock for all the tests, so its calls are cleared here; the Esc stack comes anew
// from each fake page.
beforeEach(() => {
  vi.useFakeTimers();
  // An import through this stub stays pending for good, so nothing that is loaded that way gets to
  // run.
  vi.stubGlobal('System', { import: () => new Promise(() => {}) });
  ({ esc } = fakePage());
  onClose.mockClear();
});
afterEach(() => {
  cleanup();
  clearPage();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Each `change` lays its props over the first ones, not over those of the last change: a prop left
 * out goes back to its first value.
 */
function open() {
  const all = { visible: true, url: 'https://app.example/', onClose };
  const { container, rerender } = render(<SideIframe {...all} />);
  const find = (selector: string) => container.querySelector<HTMLElement>(selector);
  return {
    change: (props: SideIframeProps) => rerender(<SideIframe {...all} {...props} />),
    overlay: () => find('.side-iframe') as HTMLElement,
    box: () => find('.side-iframe-box') as HTMLElement,
    bar: () => find('.iframe-size-btns') as HTMLElement,
  };
}
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

test('a width is chosen without closing the panel; a click beside the panel closes it', () => {
  const panel = open();
  fireEvent.click(screen.getByRole('button', { name: '40%' }));
  expect(panel.box().classList).toContain('side-iframe-box-size-40');
  expect(onClose).not.toHaveBeenCalled();
  fireEvent.click(panel.overlay());
  expect(onClose).toHaveBeenCalledTimes(1);
});

test('Esc closes the panel while it can be seen, the newest first', () => {
  const panel = open();
  const above = vi.fn();
  esc.on(above);
  // The panel doesn't read this prop and is merely rendered again. That must not register Esc
  // anew, or the panel would come before `above`.
  panel.change({ title: 'other' } as SideIframeProps);
  esc.press();
  expect([above.mock.calls.length, onClose.mock.calls.length]).toEqual([1, 0]);
  // A new address does register Esc anew, so the panel is now the newest and gets this press.
  panel.change({ url: 'https://other.example/' });
  esc.press();
  expect(onClose).toHaveBeenCalledTimes(1);
  panel.change({ hide: true });
  expect(esc.held).toEqual([above]);
});

test('the bar is moved once it has been held for two seconds, and stays there for the next panel', async () => {
  const panel = open();
  const place = () => panel.bar().style.getPropertyValue('--right');
  vi.spyOn(window, 'getComputedStyle').mockReturnValue({ right: '25px', bottom: '0px' } as never);
  const press = (ms: number) => {
    fireEvent.mouseDown(panel.bar(), { clientX: 500, clientY: 300 });
    return pass(ms);
  };
  // One millisecond short: the release clears the timer, and the two further seconds start no
  // drag.
  await press(1999);
  fireEvent.mouseUp(panel.bar());
  await pass(2000);
  fireEvent.mouseMove(document, { clientX: 400, clientY: 290 });
  expect(place()).toBe('');

  await press(2000);
  fireEvent.mouseMove(document, { clientX: 400, clientY: 290 });
  expect(place()).toBe('125px');
  esc.press();
  fireEvent.click(panel.overlay());
  expect(onClose).not.toHaveBeenCalled();
  fireEvent.mouseMove(document, { clientX: 900, clientY: 290 });
  // 25 + 500 − 900 is −375, which is held at 0.
  expect(place()).toBe('0px');
  fireEvent.mouseUp(document);
  // The drag ends in a timer that the release sets, so that timer has to run.
  await pass(0);
  vi.mocked(window.getComputedStyle).mockRestore();
  // The place is kept in the module and outlives the panel.
  cleanup();
  expect(open().bar().style.getPropertyValue('--right')).toBe('0px');
});

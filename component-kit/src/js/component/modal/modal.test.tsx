// @vitest-environment jsdom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { click, draw, exists, textOf } from '../../../../test/draw';
import { provideEscStack } from '../../../../test/esc-stack';
import { settle } from '../../../../test/settle';
import { Modal, type ModalProps } from './index';

let esc = provideEscStack();
// A new stack for each test, so that `esc.closers` counts just the dialogs of that test.
beforeEach(() => {
  esc = provideEscStack();
});

const CLOSE = '.kv-modal--close';
const MASK = '.kv-mask';
/**
 * Buttons are known by their place: the first reports "0", the second "1".
 */
const [FIRST, SECOND] = ['.kv-modal--footer :nth-child(1)', '.kv-modal--footer :nth-child(2)'];
/**
 * Throws at once. A rejected promise would be an answer, and would close the dialog.
 */
const rejected = () => {
  throw new Error('refused');
};

describe('what ends a dialog', () => {
  // With `undefined` the dialog decides: it closes, except on the mask without `maskClosable`.
  // Anything else is an answer, taken as true or false: null and 0 keep it open, while
  // `Promise.resolve(false)` closes it, since a promise is an object and nobody waits for its
  // value.
  it.each([
    { on: CLOSE, answer: undefined, key: '-1', closes: true },
    { on: CLOSE, answer: null, key: '-1', closes: false },
    { on: FIRST, answer: undefined, key: '0', closes: true },
    { on: SECOND, answer: undefined, key: '1', closes: true },
    { on: SECOND, answer: false, key: '1', closes: false },
    { on: SECOND, answer: 0, key: '1', closes: false },
    { on: SECOND, answer: Promise.resolve(false), key: '1', closes: true },
    { on: MASK, answer: undefined, key: '-2', closes: false },
    { on: MASK, answer: true, key: '-2', closes: true },
    { on: MASK, answer: Promise.resolve(), key: '-2', closes: true },
    { on: MASK, maskClosable: true, answer: undefined, key: '-2', closes: true },
    { on: MASK, maskClosable: true, answer: false, key: '-2', closes: false },
  ])('$on answered with $answer', async ({ on, answer, key, closes, maskClosable }) => {
    const onClickKey = vi.fn(() => answer);
    const host = Modal.show({ title: 'Leave', content: 'Sure?', maskClosable, onClickKey });
    await click(on);
    expect(onClickKey).toHaveBeenCalledExactlyOnceWith(key, expect.anything(), true);
    // `remove` ends the host a promise turn later, so this is read after the awaited click.
    expect(host.isShow).toBe(!closes);
    // Does nothing where the click has already closed the dialog.
    host.remove();
    await settle();
  });

  it('keeps its own decision when the callback fails', async () => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    const host = Modal.show({ onClickKey: rejected });
    // The dialog's own decision is made before the callback runs, so the throw leaves it as it
    // was: the mask keeps the dialog open, the button closes it.
    await click(MASK);
    expect(host.isShow).toBe(true);
    await click(SECOND);
    expect(host.isShow).toBe(false);
    expect(log).toHaveBeenCalledTimes(2);
    log.mockRestore();
  });

  it('a click in the box, or one that began there, is no click on the mask', async () => {
    const onClickKey = vi.fn();
    const host = Modal.show({ maskClosable: true, onClickKey });
    await click('.kv-modal--body');
    // A press without a click, as when a text selection starts in the body. It sets
    // `pressedInBox`, so the click on the mask that follows is ignored.
    document
      .querySelector('.kv-modal--body')
      ?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    await click(MASK);
    expect(onClickKey).not.toHaveBeenCalled();
    host.remove();
  });

  it('Esc ends the newest dialog only, without an event', async () => {
    const older = vi.fn();
    const newer = vi.fn();
    Modal.show({ onClickKey: older });
    Modal.show({ onClickKey: newer });
    await esc.press();
    // Esc comes from the stack, not from React, so there is no event to hand on.
    expect(newer).toHaveBeenCalledExactlyOnceWith('-1', undefined, true);
    expect(older).not.toHaveBeenCalled();
    await esc.press();
    expect(older).toHaveBeenCalledOnce();
    // Both dialogs have released Esc on closing.
    expect(esc.closers).toEqual([]);
    expect(exists('.kv-modal')).toBe(false);
  });

  it('removing the handle asks nobody', async () => {
    const onClickKey = vi.fn();
    // The handle goes past the dialog's `end`, the one place that calls `onClickKey`.
    Modal.show({ onClickKey }).remove();
    await settle();
    expect(exists('.kv-modal')).toBe(false);
    expect(onClickKey).not.toHaveBeenCalled();
    expect(esc.closers).toEqual([]);
  });
});

describe('an element dialog', () => {
  it('hides itself and comes back with the next redraw of an owner that still shows it', async () => {
    const { redraw } = draw(<Modal visible>text</Modal>);
    await click(SECOND);
    expect(exists('.kv-mask__hide')).toBe(true);
    // New props, even with equal values, make the owner's `visible` count again.
    redraw(<Modal visible>text</Modal>);
    expect(exists('.kv-mask__hide')).toBe(false);
    // One closer, not two: the dialog let go of Esc when it hid and took it again.
    expect(esc.closers).toHaveLength(1);
  });

  it('leaves out the head and the buttons that it is told to', () => {
    const { redraw } = draw(<Modal visible />);
    expect(exists('.kv-modal--head .kv-modal--close')).toBe(true);
    expect(textOf('.kv-modal--footer')).toBe('取消确定');
    redraw(<Modal visible title={null} btn={null} />);
    expect(exists('.kv-modal--head, .kv-modal--footer')).toBe(false);
    // An element as title replaces the whole head, close icon included, and `footer` wins over the
    // standard buttons.
    redraw(<Modal visible title={<h4>own head</h4>} footer={<footer>own foot</footer>} />);
    expect(exists('.kv-modal--head, .kv-modal--footer')).toBe(false);
    expect(textOf('.kv-modal')).toBe('own headown foot');
  });

  const danger = [{ txt: 'Cancel' }, { txt: 'Delete', type: 'danger' }];
  // The second column names what has the focus once the dialog is open. For 'Sure?' the primary
  // button wins over the first one; with a danger button in the footer it is the first harmless
  // one, 'Cancel'. A link in the body leaves the choice open, so the box itself takes the focus.
  it.each<[what: string, focused: string, ModalProps]>([
    ['its first field', 'field', { children: <input aria-label="field" /> }],
    ['the answer of a question', '确定', { children: 'Sure?' }],
    ['the way out where something is destroyed', 'Cancel', { children: 'Sure?', btn: danger }],
    ['itself, where the body has controls', '', { children: <a href="#a">more</a> }],
    ['nobody, if nobody has asked for it', 'open', { children: 'News', isUncalled: true }],
  ])('gives the focus to %s, and then back', async (_, focused, props) => {
    const screen = (visible: boolean) => (
      <>
        <button type="button">open</button>
        <Modal {...props} title={null} visible={visible} />
      </>
    );
    const nameOfFocused = () => {
      // The box would otherwise answer with the text of the whole dialog.
      const { activeElement } = document;
      if (activeElement?.matches('.kv-modal')) return '';
      return activeElement?.getAttribute('aria-label') ?? activeElement?.textContent;
    };
    const { redraw } = draw(screen(false));
    // Gives the dialog a place to return the focus to.
    document.querySelector('button')?.focus();
    redraw(screen(true));
    expect(nameOfFocused()).toBe(focused);
    await click(SECOND);
    expect(nameOfFocused()).toBe('open');
  });
});

describe('a confirm dialog', () => {
  // `decide` hides the callback's answer from the inner dialog. On a button, false stops `decide`,
  // but the inner dialog then closes by its own rule; on the mask that rule keeps it open, so
  // false holds there.
  it.each([
    { on: FIRST, answer: undefined, closes: true },
    { on: FIRST, answer: false, closes: true },
    { on: MASK, answer: undefined, closes: true },
    { on: MASK, answer: false, closes: false },
  ])('$on answered with $answer', async ({ on, answer, closes }) => {
    const onClickKey = vi.fn(() => answer);
    const host = Modal.error({ title: 'Signed out', content: 'Elsewhere', onClickKey });
    // No wait is needed: `init` draws before it returns.
    expect(textOf('.kv-confirm__error')).toBe('Signed outElsewhere');
    await click(on);
    expect(onClickKey).toHaveBeenCalledOnce();
    expect(host.isShow).toBe(!closes);
    host.remove();
    await settle();
  });

  // Without a callback `decide` takes `close`, here true, as the answer.
  it('closes on a click on the mask when nobody listens', async () => {
    const host = Modal.warning({ title: 'Careful' });
    await click(MASK);
    expect(host.isShow).toBe(false);
  });
});

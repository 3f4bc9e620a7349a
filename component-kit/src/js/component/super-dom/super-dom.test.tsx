// @vitest-environment jsdom
import { useEffect } from 'react';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { draw, exists, textOf } from '../../../../test/draw';
import { settle } from '../../../../test/settle';
import { page } from '../../config/page';
import { type LayerProps, ShowDom, SuperDom } from './index';

/**
 * `SuperDom` hands its props on to the wrapped component, so a test can change `text` and read it
 * from the `.box` element.
 */
const Box = SuperDom(({ text }: LayerProps & { text: string }) => <p className="box">{text}</p>);

/**
 * Calls `onMount` from an effect, that is, while React is still working on a render. It would run
 * again if given another function.
 */
function Screen({ onMount }: { onMount: () => void }) {
  useEffect(onMount, [onMount]);
  return null;
}

describe('ShowDom', () => {
  it('mounts at once at the end of the page and goes after the current step', async () => {
    const host = new ShowDom();
    host.init(<b>dialog</b>);
    host.remove();
    // The second call comes while the first removal is still pending and must not upset it.
    host.remove();
    expect(document.body.lastElementChild).toBe(host.dom);
    expect(host.dom.textContent).toBe('dialog');

    // The checks above find the content still in place right after `remove()`. It is gone only
    // after this promise has resolved.
    await expect(host.removePromise?.promise).resolves.toBe(true);
    expect(host.isShow).toBe(false);
    expect(host.dom.isConnected).toBe(false);
    expect(host.dom.textContent).toBe('');
  });

  it('a removal takes only what was shown when it was asked for', async () => {
    const host = new ShowDom();
    host.init(<b>old</b>);
    // The promise exists as soon as `init` has run, so it can be taken before the removal is asked
    // for.
    const oldGone = host.removePromise?.promise;
    host.remove();
    host.init(<b>new</b>);
    await oldGone;
    // Waits beyond the old promise, so that a removal that wrongly took the new content would have
    // shown by now.
    await settle();
    expect(host.isShow).toBe(true);
    expect(document.body.textContent).toBe('new');
  });

  it('does nothing when removed before it ever showed anything', () => {
    const host = new ShowDom();
    host.remove();
    expect(host.removePromise).toBeUndefined();
  });

  it('shows, and can be removed, when opened while React is busy', async () => {
    // Keeps out of the test output what React logs when something is rendered from inside an
    // effect.
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const stays = new ShowDom();
    const goes = new ShowDom();
    const open = () => {
      stays.init(<b>stays</b>);
      goes.init(<b>goes</b>);
      // Opened and removed in one step, inside the effect, so the removal must also hold for
      // content that React may not have drawn yet.
      goes.remove();
    };
    draw(<Screen onMount={open} />);
    await settle();
    expect(document.body.textContent).toBe('stays');
    vi.restoreAllMocks();
  });

  it('turns a dialog into a call that answers once', async () => {
    const seen: object[] = [];
    // Does nothing until the component is drawn and puts its `promiseResolve` here. The check of
    // the page text below shows that this has happened by the time `choose()` returns.
    let answer = (_value: string[] | null) => {};
    const choose = ShowDom.promiseFactory<object, string[] | null>((props) => {
      seen.push(props);
      answer = props.promiseResolve;
      return <b>choose</b>;
    });
    const choice = choose();
    expect(document.body.textContent).toBe('choose');
    answer(['Li']);
    // A promise settles once, so this second answer must not replace `['Li']`.
    answer(null);
    await expect(choice).resolves.toEqual(['Li']);
    expect(document.body.textContent).toBe('');
    expect(Object.keys(seen[0] ?? {})).toEqual(['promiseResolve']);
  });
});

describe('SuperDom', () => {
  // Only these two timers are faked; promises go on as usual.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
  afterEach(() => {
    vi.useRealTimers();
    // `page` is shared by all tests here, and the last one switches animations off.
    page._wvq_close_anim = 0;
  });

  it('shows in a container of its own that stays for the fade of 150 ms', () => {
    const onEnd = vi.fn();
    const animProps = { animConfig: { opacity: [1, 0] as [number, number] }, onEnd };
    const { box, redraw } = draw(<Box visible text="a" animProps={animProps} />);
    // The layer is drawn through a portal into a container at the end of the body, so the place
    // where it was declared stays empty.
    expect(box.textContent).toBe('');
    expect(document.body.lastElementChild?.textContent).toBe('a');
    vi.advanceTimersByTime(150);
    expect(onEnd).toHaveBeenLastCalledWith({ key: 'JustForAnimation', type: 'enter' });

    redraw(<Box visible={false} text="a" animProps={animProps} />);
    // 149 ms is one short of the fade, so the content is still there; the next millisecond ends it
    // and takes the container out of the page.
    vi.advanceTimersByTime(149);
    expect(textOf('.box')).toBe('a');
    vi.advanceTimersByTime(1);
    expect(onEnd).toHaveBeenLastCalledWith({ key: 'JustForAnimation', type: 'leave' });
    expect(document.body.lastElementChild).toBe(box);
  });

  it('comes back when shown again during the fade', () => {
    const { redraw } = draw(<Box visible text="a" />);
    redraw(<Box text="a" />);
    // 100 of the 150 ms have passed. The 1000 ms after the next redraw go far beyond the remaining
    // 50, so a leave that was still running would end and take the box away.
    vi.advanceTimersByTime(100);
    redraw(<Box visible text="b" />);
    vi.advanceTimersByTime(1000);
    expect(textOf('.box')).toBe('b');
  });

  // With either boolean, `Child` has no parent element and the layer returns its content without
  // portal or `Animate`. Hiding it therefore takes effect without advancing the timers.
  it.each([true, false])('renders in place when the container is %s', (getContainer) => {
    const { box, redraw } = draw(<Box visible getContainer={getContainer} text="a" />);
    expect(box.innerHTML).toBe('<p class="box">a</p>');
    redraw(<Box getContainer={getContainer} text="a" />);
    expect(box.innerHTML).toBe('');
  });

  // A given container makes the layer ignore the host's `removePromise`, so the text outlives the
  // host. The layer doesn't put such an element into the page either: `place` stays detached.
  it('renders into a given element, whatever becomes of its host', async () => {
    const place = document.createElement('div');
    const host = new ShowDom();
    host.init(<b />);
    draw(<Box visible getContainer={place} rdom={host} text="a" />);
    host.remove();
    await host.removePromise?.promise;
    expect(place.textContent).toBe('a');
    expect(place.isConnected).toBe(false);
  });

  // The flag is read at each render and replaces `Animate` with a plain `div`, so the box goes
  // with the redraw and no timer has to run.
  it('goes at once when the page has switched animations off', () => {
    page._wvq_close_anim = 1;
    const { redraw } = draw(<Box visible text="a" />);
    redraw(<Box text="a" />);
    expect(exists('.box')).toBe(false);
  });
});

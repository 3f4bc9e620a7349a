// @vitest-environment jsdom

import { Monitor } from 'relvo/monitor';
import { describe, expect, it, vi } from 'vitest';
import { click, draw, textOf } from '../../../test/draw';
import { settle } from '../../../test/settle';
import { documentOn } from '../helpers/document-on';
import { type LangProps, langMix } from '../helpers/lang-mix';
import { LangTable, type Texts } from '../helpers/lang-table';
import { langReplace } from './lang-replace';

// These tests cover the filling of placeholders, a hub that collects its listeners' answers, a
// table of texts shared by components, and a component that hears clicks on the whole page. The
// last two draw real components, and wait with `settle` or `click` where a change isn't drawn
// synchronously.
it.each([
  ['超过可选最大值($0)', [1000], '超过可选最大值(1000)'],
  ['$0 and $0', ['A$&B', 'unused'], 'A$&B and A$&B'],
  ['$0 $1', ['$1', 'b'], '$1 b'],
  ['$10', 'abcdefghijk'.split(''), 'b0'],
  ['$1', ['a'], '$1'],
  ['', ['a'], ''],
])('%o with %o', (text, values, filled) => {
  // For '$10' the pattern takes one digit, so values[1], 'b', is followed by the 0: 'b0'. '$1'
  // with a single value finds nothing at index 1 and stays as it is.
  expect(langReplace(text, ...values)).toBe(filled);
});

it('a hub calls its listeners in order, whatever one of them does', () => {
  const hub = new Monitor<number>();
  hub.once((value) => value + 1);
  const failing = hub.on(() => {
    throw 'refused';
  });
  hub.on((value) => value * 2);
  // In the order of adding: 3 + 1, the thrown string wrapped in an Error at its listener's place,
  // and 3 * 2. The first listener was added by `once`, so the next `go` has two answers.
  expect(hub.go(3)).toEqual([4, new Error('refused'), 6]);
  expect(hub.go(3)).toHaveLength(2);
  expect(hub.off(failing)).toBe(true);
  expect(hub.go(1)).toEqual([2]);
  hub.offAll();
  expect(hub.go(1)).toEqual([]);
});

describe('a table of texts', () => {
  const table = new LangTable({ ok: '确定', title: '选择' });
  const Label = langMix(table)(({ getLangKey, getLangProps }: LangProps & { title?: string }) => (
    <p>{`${getLangProps('title')} ${getLangKey('ok')} ${getLangKey('new')}`}</p>
  ));

  it('is changed for all by what one component is given', async () => {
    const one = <Label key="1" />;
    const { box, redraw } = draw(one);
    expect(box.textContent).toBe('选择 确定 undefined');
    const lang: Texts = { ok: 'OK', new: 'New' };
    // The second label's `lang` changes the shared table, but its `title` counts for itself alone.
    redraw([<Label key="1" />, <Label key="2" lang={lang} title="Own" />]);
    expect(box.lastChild?.textContent).toBe('Own OK New');
    redraw(<Label key="1" />);
    // 'OK' has stayed in the table, while `new`, a key the table never had, has not entered it.
    expect(box.textContent).toBe('选择 OK undefined');
    // The new data is merged: `ok` isn't named in it and keeps its text.
    table.data = { title: 'Choose' };
    await settle();
    expect(box.textContent).toBe('Choose OK undefined');
    expect(Reflect.get(table, 'title')).toBe('Choose');
  });
});

it('a component hears of every click, and whether it passed through', async () => {
  const heard = vi.fn();
  const Panel = documentOn(['onClick'])<object, object>(({ region, dom }) => {
    if (dom && typeof dom === 'object') {
      dom.current = { documentOnClick: (_event, contains) => heard(contains) };
    }
    return (
      <div ref={region.add}>
        <button type="button" onClick={(event) => event.stopPropagation()}>
          inside
        </button>
      </div>
    );
  });
  draw([<Panel key="panel" />, <p key="p">outside</p>]);
  await click('button');
  await click('p');
  expect(heard.mock.calls).toEqual([[true], [false]]);
  expect(textOf('p')).toBe('outside');
});

import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import { expect, test } from 'vitest';
import { guardState } from './guard';

class State {
  name = '';
  record: { deep: { count: number } } = { deep: { count: 0 } };
  list: { mark: number }[] = [{ mark: 1 }];
  map = new Map<string, { unread: number }>([['a', { unread: 0 }]]);
  pattern: RegExp | null = null;

  constructor() {
    makeObservable(this, {
      name: observable,
      record: observable,
      list: observable,
      map: observable,
      pattern: observableRef,
    });
  }
}

const CHANGES: [string, (state: State) => void][] = [
  [
    'a field',
    (state) => {
      state.name = 'x';
    },
  ],
  [
    'a record inside a record',
    (state) => {
      state.record.deep.count = 1;
    },
  ],
  [
    'an item of a list',
    (state) => {
      for (const item of state.list) item.mark = 2;
    },
  ],
  [
    'a list',
    (state) => {
      state.list.push({ mark: 2 });
    },
  ],
  [
    'an entry of a map',
    (state) => {
      for (const item of state.map.values()) item.unread = 2;
    },
  ],
  [
    'a map',
    (state) => {
      state.map.set('b', { unread: 1 });
    },
  ],
];

test.each(CHANGES)('changing %s throws outside an action and works inside', (_what, change) => {
  const state = guardState(new State());
  expect(() => change(state)).toThrow('State changes only inside actions');
  expect(() => runInAction(() => change(state))).not.toThrow();
});

test.each(CHANGES)('%s of values that were put in later is guarded too', (_what, change) => {
  const state = guardState(new State());
  runInAction(() => {
    state.record = { deep: { count: 5 } };
    state.list = [];
    state.list.push({ mark: 5 });
    state.map.clear();
    state.map.set('late', { unread: 5 });
  });
  expect(() => change(state)).toThrow('State changes only inside actions');
});

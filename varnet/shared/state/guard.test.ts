/*
 * Runs one set of checks on guarded state against two builds of the state library. For each build
 * the module registry is emptied and `mobx` is mocked with that build before the state module is
 * imported, so guard and tests share one library instance. Every test then gets a fresh state,
 * filled inside an action. Replacing a value must fail outside actions, and changing one in place
 * must fail everywhere.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';

type Library = typeof import('mobx');

/** The built client has the production build, in which a change outside an action passes without a word. */
async function production(): Promise<Library> {
  const { NODE_ENV } = process.env;
  // Set before the import, so that the library already sees it while it is being loaded.
  process.env.NODE_ENV = 'production';
  const library = await vi.importActual<Library>('mobx/dist/mobx.mjs');
  process.env.NODE_ENV = NODE_ENV;
  // A flag that is true here makes the loading fail, so the development build can't pass under the
  // name of the other one.
  const isTold = library.runInAction(() => library._getGlobalState().allowStateChanges);
  if (isTold) throw new Error('This is no production build');
  return library;
}

const BUILDS: [string, () => Promise<Library>][] = [
  ['development', () => import('mobx')],
  ['production', production],
];

describe.each(BUILDS)('with the library’s %s build', (_name, load) => {
  let mobx: Library;
  let create: () => State;

  class State {
    name = '';
    confs: { hidden: Record<string, number>; order: string[] } = { hidden: {}, order: ['a'] };
    people = new Map<string, { name: string; posts: string[] }>();
  }

  beforeAll(async () => {
    // Without this, the second round would get the state module that is still bound to the first
    // round's library.
    vi.resetModules();
    mobx = await load();
    // `doMock` isn't hoisted and counts only for later imports, which is why the state module is
    // imported dynamically below it.
    vi.doMock('mobx', () => mobx);
    const { guardState, recordMap } = await import('.');
    create = () => {
      const state = new State();
      // Assigned before `guardState`, after which this line would itself need an action.
      state.people = recordMap();
      return guardState(state);
    };
  });
  afterAll(() => {
    vi.doUnmock('mobx');
  });

  let state: State;
  beforeEach(() => {
    state = create();
    mobx.runInAction(() => {
      state.confs = { hidden: { a: 1 }, order: ['a'] };
      state.people.set('1', { name: 'Li', posts: ['A'] });
    });
  });

  const replacements: [string, () => void][] = [
    ['a field', () => Object.assign(state, { name: 'x' })],
    ['a record', () => Object.assign(state, { confs: { hidden: {}, order: [] } })],
    ['an entry', () => state.people.set('1', { name: 'Wu', posts: [] })],
    ['a new entry', () => state.people.set('2', { name: 'Wu', posts: [] })],
    ['all entries', () => state.people.clear()],
  ];

  test.each(replacements)('%s is replaced inside actions alone', (_what, replace) => {
    const refusal = 'State changes only inside actions';
    expect(replace).toThrow(refusal);
    const inReaction = vi.fn();
    // `untracked` clears the tracking derivation while the batch stays open, so only the guard's
    // look at the parent action can refuse here. The error is caught inside because `autorun`
    // doesn't pass it on to its caller. The call at the end disposes of the reaction.
    mobx.autorun(() => {
      mobx.untracked(() => {
        try {
          replace();
        } catch (error) {
          inReaction(String(error));
        }
      });
    })();
    expect(inReaction).toHaveBeenCalledWith(expect.stringContaining(refusal));
    expect(() => mobx.transaction(replace)).toThrow(refusal);
    // Comes last because it is the one call that really changes the state.
    expect(() => mobx.runInAction(replace)).not.toThrow();
  });

  // These reach values that `freeze` has frozen at every depth, so the language itself throws and
  // an action makes no difference.
  const changes: [string, () => void][] = [
    ['a record’s new key', () => Object.assign(state.confs.hidden, { x: 1 })],
    ['a list in a record', () => state.confs.order.push('b')],
    ['an entry’s field', () => Object.assign(state.people.get('1') ?? {}, { name: 'Wu' })],
    ['a list in an entry', () => state.people.get('1')?.posts.push('B')],
  ];

  test.each(changes)('%s is changed nowhere', (_what, change) => {
    expect(change).toThrow(TypeError);
    expect(() => mobx.runInAction(change)).toThrow(TypeError);
  });

  test('a reader hears of what was replaced', () => {
    const seen: unknown[] = [];
    const stop = mobx.autorun(() => seen.push([state.name, state.people.get('1')?.name]));
    mobx.runInAction(() => Object.assign(state, { name: 'x' }));
    mobx.runInAction(() => state.people.set('1', { name: 'Wu', posts: [] }));
    stop();
    expect(seen).toEqual([
      ['', 'Li'],
      ['x', 'Li'],
      ['x', 'Wu'],
    ]);
  });
});

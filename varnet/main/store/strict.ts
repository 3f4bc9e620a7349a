import {
  _getGlobalState,
  configure,
  type IArrayDidChange,
  type IMapDidChange,
  type IObjectDidChange,
  intercept,
  isObservableArray,
  isObservableMap,
  isObservableObject,
  observe,
  values,
} from 'mobx';

const guarded = new WeakSet<object>();

function refuseOutsideActions<Change>(change: Change): Change {
  if (!_getGlobalState().allowStateChanges) {
    throw new Error('State changes only inside actions');
  }
  return change;
}

/** The state library only warns about a change outside an action; from here on it is an error. */
export function useStrictActions(): void {
  configure({ enforceActions: 'always' });
}

/**
 * Refuses every change of the state outside actions, however deep it lies, also of values that are
 * put in later. Answers the state, so that it can be guarded where it is built.
 */
export function guardState<State>(state: State): State {
  guard(state);
  return state;
}

function guard(value: unknown): void {
  if (isObservableArray(value)) {
    if (!enter(value)) return;
    intercept(value, refuseOutsideActions);
    observe(value, (change: IArrayDidChange<unknown>) => {
      if (change.type === 'splice') change.added.forEach(guard);
      else guard(change.newValue);
    });
    value.forEach(guard);
  } else if (isObservableMap(value)) {
    if (!enter(value)) return;
    intercept(value, refuseOutsideActions);
    observe(value, (change: IMapDidChange<unknown, unknown>) => {
      if (change.type !== 'delete') guard(change.newValue);
    });
    value.forEach(guard);
  } else if (typeof value === 'object' && value !== null && isObservableObject(value)) {
    if (!enter(value)) return;
    intercept(value, refuseOutsideActions);
    observe(value, (change: IObjectDidChange) => {
      if (change.type !== 'remove') guard(change.newValue);
    });
    values(value).forEach(guard);
  }
}

function enter(value: object): boolean {
  if (guarded.has(value)) return false;
  guarded.add(value);
  return true;
}

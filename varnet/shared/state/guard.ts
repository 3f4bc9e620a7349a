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
  runInAction,
  values,
} from 'mobx';

// The state library only warns about changes outside actions; `guardState` refuses them.
configure({ enforceActions: 'always' });

const guarded = new WeakSet<object>();

// The library's production build doesn't say that an action runs, only that changes are collected.
const isFlagged = runInAction(() => _getGlobalState().allowStateChanges);

function isInAction(): boolean {
  const { allowStateChanges, inBatch, trackingDerivation } = _getGlobalState();
  return isFlagged ? allowStateChanges : inBatch > 0 && !trackingDerivation;
}

export function requireAction(): void {
  if (!isInAction()) throw new Error('State changes only inside actions');
}

function refuseOutsideActions<Change>(change: Change): Change {
  requireAction();
  return change;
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

import {
  _endAction,
  _getGlobalState,
  _startAction,
  configure,
  intercept,
  isObservableObject,
  makeAutoObservable,
} from 'mobx';
import { freeze } from './freeze';

// The state library only warns about changes outside actions, and not in its production build.
configure({ enforceActions: 'always' });

function isInAction(): boolean {
  const { inBatch, trackingDerivation } = _getGlobalState();
  if (inBatch === 0 || trackingDerivation) return false;
  // A batch is no action: reactions and renderings run in one too. Only an action knows its parent.
  const probe = _startAction('', true, undefined);
  _endAction(probe);
  return probe.parentActionId_ > 0;
}

export function requireAction(): void {
  if (!isInAction()) throw new Error('State changes only inside actions');
}

/**
 * Makes the fields of a state observable. Each holds a value that is replaced inside actions and never
 * changed in place, or a map that guards itself. Answers the state.
 */
export function guardState<State extends object>(state: State): State {
  if (!isObservableObject(state)) makeAutoObservable(state, undefined, { deep: false });
  for (const value of Object.values(state)) freeze(value);
  intercept(state, (change) => {
    requireAction();
    if (change.type !== 'remove') freeze(change.newValue);
    return change;
  });
  return state;
}

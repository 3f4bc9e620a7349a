/*
 * Ties an action object to the cloud part of the shared state, which has no fields.
 */
import type { StoreState } from '../store';

/** Contacts in other organisations. */
export class ShellCloudState {}

export class ShellCloudAction {
  readonly state: ShellCloudState;

  constructor(states: StoreState) {
    this.state = states.cloud;
  }

  destroy = (): void => {};
}

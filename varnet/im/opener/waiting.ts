import { makeObservable, observable, runInAction, when } from 'mobx';
import ondrel from 'ondrel';
import type { StillCounts } from '../../shared/answers/latest';
import { getAliasById, knownPeer } from '../../shared/records';
import { store } from '../store';
import { HeldKeys } from './held-keys';
import type { SessionRequest } from './request';

/** Opening is announced only if it takes longer than this. */
const PATIENCE_MS = 300;

/** What the pane says when a conversation couldn't be opened. */
interface Failure {
  text: string;
  /** Asks for it again, where that may help. */
  retry?(): void;
}

const newest = observable.box<Waiting | undefined>(undefined, { deep: false });

function nameOf({ sessionId = '', type, data = {}, account = '' }: SessionRequest): string {
  const title = store.state.session.sessionInfo.get(sessionId)?.title || data.title || data.name;
  const known = knownPeer(type ?? ondrel.CONVERSATION_TYPE_SINGLE, sessionId);
  return getAliasById(sessionId) || title || known?.name || account;
}

/** A conversation that the user has asked for and that isn't there yet, or couldn't be had. */
export class Waiting {
  /** The name of the person, group or app; empty until it is known. */
  readonly name: string;
  /** Whether opening takes long enough to tell the user. */
  isLong: boolean;
  failure?: Failure;
  readonly #isWanted: StillCounts;
  readonly #keys = new HeldKeys();

  constructor(request: SessionRequest, isWanted: StillCounts) {
    this.name = nameOf(request);
    this.#isWanted = isWanted;
    // A user who joins a group waits for that first, and then for its conversation: both are one
    // wait to him.
    const before = newest.get();
    this.isLong = before?.isLong === true && before.#isWanted === isWanted;
    makeObservable(this, { isLong: observable, failure: observable });
    runInAction(() => newest.set(this));
    const timer = setTimeout(() => runInAction(() => (this.isLong = true)), PATIENCE_MS);
    when(
      () => awaited() !== this || this.failure !== undefined,
      () => {
        clearTimeout(timer);
        this.#keys.release();
      },
    );
  }

  get isWanted(): boolean {
    return this.#isWanted();
  }

  /** Ends the wait: the conversation is there, or the pane shows the failure. */
  end(failure?: Failure): void {
    runInAction(() => {
      if (failure) this.failure = failure;
      else if (newest.get() === this) newest.set(undefined);
    });
  }

  /** Ends the wait when nothing opens: the user stays where he was. */
  stay(failure?: Failure): void {
    const { isWanted } = this;
    this.end(failure);
    if (isWanted) this.#keys.giveBack();
  }
}

/** The conversation that the user waits for, as long as he stays where he asked for it. */
export function awaited(): Waiting | undefined {
  const waiting = newest.get();
  return waiting?.isWanted ? waiting : undefined;
}

/**
 * Whether a conversation is being opened. Until it is there, nothing else may take the keys by
 * itself.
 */
export const isOpening = (): boolean => {
  const waiting = awaited();
  return waiting !== undefined && waiting.failure === undefined;
};

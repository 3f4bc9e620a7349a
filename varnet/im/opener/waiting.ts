import { makeObservable, observable, runInAction, when } from 'mobx';
import ondrel from 'ondrel';
import type { StillCounts } from '../../shared/answers/latest';
import { getAliasById, knownPeer } from '../../shared/records';
import { store } from '../store';
import { HeldKeys } from './held-keys';
import type { SessionRequest } from './request';

/** Who is there sooner needs no announcement. */
const PATIENCE_MS = 300;

/** What stands in place of a conversation that couldn't be had. */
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
  /** Whom it is with; empty where nobody knows that yet. */
  readonly name: string;
  /** It takes long enough to be told. */
  isLong: boolean;
  failure?: Failure;
  readonly #isWanted: StillCounts;
  readonly #keys = new HeldKeys();

  constructor(request: SessionRequest, isWanted: StillCounts) {
    this.name = nameOf(request);
    this.#isWanted = isWanted;
    // Whoever joins a group waits for that first, and then for its conversation.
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

  /** The conversation is there, or what stands in its place. */
  end(failure?: Failure): void {
    runInAction(() => {
      if (failure) this.failure = failure;
      else if (newest.get() === this) newest.set(undefined);
    });
  }

  /** Nothing opens: the user stays where he was. */
  stay(failure?: Failure): void {
    const { isWanted } = this;
    this.end(failure);
    if (isWanted) this.#keys.giveBack();
  }
}

/** What the user waits for, as long as he stays where he has asked for it. */
export function awaited(): Waiting | undefined {
  const waiting = newest.get();
  return waiting?.isWanted ? waiting : undefined;
}

/** Whether somebody is being opened: until then nobody else takes the keys by himself. */
export const isOpening = (): boolean => {
  const waiting = awaited();
  return waiting !== undefined && waiting.failure === undefined;
};

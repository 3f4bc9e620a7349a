import { type DbOpening, openDatabase } from './open';

declare global {
  interface Window {
    _plIndexedDb?: PageDatabase;
    _wvq_idx_db_log?: boolean;
  }
}

/** What every operation resolves with; none rejects. Ask for `result`: a request has an `error` too. */
export type DbAnswer<Value = unknown> = { result: Value } | { error: unknown };

type StoreAction = 'get' | 'put' | 'delete' | 'clear';

interface DraftFiles {
  sid: string;
  files: Record<string, Blob>;
}

interface Entry<Data = unknown> {
  id: string;
  data: Data;
}

const SNAPSHOTS = 'any_store';
const DRAFTS = 'draft_files';

/** A disk that is merely slow has answered by then; a broken one would keep the client from starting. */
const PATIENCE_MS = 4000;
/** The time limit after the disk didn't answer once, until it answers again. */
const IMPATIENCE_MS = 50;

/** How many pieces are read in one task. */
const BATCH = 8;

function settle<Value>(request: IDBRequest<Value>): Promise<DbAnswer<Value>> {
  return new Promise((resolve) => {
    request.onsuccess = () => resolve(request);
    request.onerror = (event) => resolve({ error: event });
  });
}

/** Only a finished transaction is on the disk: a full one refuses after every request succeeded. */
function finish(transaction: IDBTransaction): Promise<{ error: unknown } | undefined> {
  return new Promise((resolve) => {
    transaction.oncomplete = () => resolve(undefined);
    transaction.onabort = () => resolve({ error: transaction.error ?? 'aborted' });
  });
}

/**
 * The keys of an entry's pieces: all that go on with a slash, which "0" follows. So the pieces of
 * user 1 are none of user 12's.
 */
const piecesOf = (key: string): IDBKeyRange => IDBKeyRange.bound(`${key}/`, `${key}0`, false, true);

/** The page's own database: snapshots of the stores, and the pictures of drafts. */
export class PageDatabase {
  // The stores save at different moments, so that they seldom meet.
  readonly sesStoreSetDelay = 30_000;
  readonly msgStoreSetDelay = 36_000;
  readonly usStoreSetDelay = 42_000;
  readonly guStoreSetDelay = 48_000;
  readonly giStoreSetDelay = 54_000;
  readonly appStoreSetDelay = 60_000;

  #opening: Promise<DbOpening> | undefined;
  #isStuck = false;
  #writing = false;
  /** Snapshots that came while another was written: the newest of each key. */
  readonly #waiting = new Map<string, unknown>();
  readonly #deletionListeners = new Set<(key: string) => void>();

  openDb = (): Promise<DbOpening> => {
    this.#opening ??= this.#open();
    return this.#inTime(this.#opening);
  };

  getAnyStore = <Data = unknown>(key: string): Promise<DbAnswer<Entry<Data> | undefined>> =>
    this.readwriteStore({ storeName: SNAPSHOTS, data: key });

  /** Answers nothing while another snapshot is written; the newest value of each key follows then. */
  setAnyStore = async (key: string, data: unknown): Promise<DbAnswer | undefined> => {
    if (this.#writing) {
      this.#waiting.set(key, data);
      return undefined;
    }
    this.#writing = true;
    const answer = await this.#putSnapshot(key, data);
    this.#writing = false;
    this.#writeNext();
    return answer;
  };

  /** Deletes the entry with its pieces. */
  delAnyStore = (key: string): Promise<DbAnswer> => {
    this.#waiting.delete(key);
    for (const listener of this.#deletionListeners) listener(key);
    return this.#request('delAnyStore', SNAPSHOTS, 'default', (store) => {
      store.delete(piecesOf(key));
      return store.delete(key);
    });
  };

  /** Tells the keys that `delAnyStore` deletes, whichever bundle calls it. */
  onDelete(listener: (key: string) => void): void {
    this.#deletionListeners.add(listener);
  }

  /** Reads the pieces of an entry, a few in each task. One that can't be read is left out. */
  getPieces(key: string): AsyncGenerator<[name: string, data: unknown]> {
    // Starts here and not in the generator, which runs only when the first piece is wanted.
    const names = this.#request('getPieces', SNAPSHOTS, false, (store) =>
      store.getAllKeys(piecesOf(key)),
    );
    return this.#readPieces(key, names);
  }

  async *#readPieces(
    key: string,
    names: Promise<DbAnswer<IDBValidKey[]>>,
  ): AsyncGenerator<[name: string, data: unknown]> {
    const found = await names;
    const keys = 'result' in found ? found.result.map(String) : [];
    for (let at = 0; at < keys.length; at += BATCH) {
      const batch = keys.slice(at, at + BATCH);
      for (const entry of await this.#getBatch(batch)) {
        if (entry) yield [entry.id.slice(key.length + 1), entry.data];
      }
    }
  }

  /**
   * Writes pieces of an entry in one go, as long as `next` gives some; one without data is deleted.
   * They are small: no other write has to wait for them, nor they for another.
   */
  setPieces(
    key: string,
    next: () => [name: string, data: unknown] | undefined,
    durability: IDBTransactionDurability = 'default',
  ): Promise<DbAnswer> {
    return this.#request('setPieces', SNAPSHOTS, durability, (store) => {
      let last: IDBRequest | undefined;
      let failure: unknown;
      for (let piece = next(); piece; piece = next()) {
        const [name, data] = piece;
        const id = `${key}/${name}`;
        try {
          last = data === undefined ? store.delete(id) : store.put({ id, data } satisfies Entry);
        } catch (error) {
          console.error('The page database takes no such data', id, error);
          failure = error;
        }
      }
      if (!last) throw failure;
      return last;
    });
  }

  clearAnyStore = (): Promise<DbAnswer> => {
    this.#waiting.clear();
    return this.readwriteStore({ storeName: SNAPSHOTS, action: 'clear' });
  };

  readDraftFiles = (sid: string): Promise<DbAnswer<DraftFiles | undefined>> =>
    this.readwriteStore({ storeName: DRAFTS, data: sid });

  writeDraftFiles = (record: DraftFiles): Promise<DbAnswer> =>
    this.readwriteStore({ storeName: DRAFTS, action: 'put', data: record });

  delDraftFiles = (sid: string): Promise<DbAnswer> =>
    this.readwriteStore({ storeName: DRAFTS, action: 'delete', data: sid });

  getAllDraftFiles = (): Promise<DbAnswer<DraftFiles[]>> => this.getAll({ storeName: DRAFTS });

  readwriteStore = <Value = unknown>(request: {
    storeName: string;
    action?: StoreAction;
    data?: unknown;
  }): Promise<DbAnswer<Value>> => {
    const { storeName, action = 'get', data } = request;
    const run = (store: IDBObjectStore): IDBRequest => {
      if (action === 'put') return store.put(data);
      if (action === 'clear') return store.clear();
      return store[action](data as IDBValidKey);
    };
    return this.#request('readwriteStore', storeName, action === 'get' ? false : 'default', run);
  };

  getAll = <Value = unknown>({ storeName }: { storeName: string }): Promise<DbAnswer<Value[]>> =>
    this.#request('getAll', storeName, false, (store) => store.getAll());

  async #getBatch(keys: string[]): Promise<(Entry | undefined)[]> {
    const answer = await this.#request('getPieces', SNAPSHOTS, false, (store) =>
      store.getAll(IDBKeyRange.bound(keys[0], keys.at(-1))),
    );
    if ('result' in answer) return answer.result;
    const single = await Promise.all(keys.map((key) => this.getAnyStore(key)));
    return single.map((entry) => ('result' in entry ? entry.result : undefined));
  }

  /** Deletes the value of an entry that is kept in pieces now. */
  replaceByPieces(key: string): Promise<DbAnswer> {
    return this.readwriteStore({ storeName: SNAPSHOTS, action: 'delete', data: key });
  }

  #putSnapshot(key: string, data: unknown): Promise<DbAnswer> {
    return this.readwriteStore({
      storeName: SNAPSHOTS,
      action: 'put',
      data: { id: key, data } satisfies Entry,
    });
  }

  #writeNext(): void {
    for (const [key, data] of this.#waiting) {
      this.#waiting.delete(key);
      void this.setAnyStore(key, data);
      return;
    }
  }

  /** After a failure, or if the browser has closed the database, the next request opens it again. */
  #open(): Promise<DbOpening> {
    const forget = (): void => {
      if (this.#opening === opening) this.#opening = undefined;
    };
    const opening = openDatabase(forget).then((answer) => {
      if ('error' in answer) forget();
      return answer;
    });
    return opening;
  }

  /** Without an answer in time, answers an error. */
  async #inTime<Answer>(answering: Promise<Answer>): Promise<Answer | { error: string }> {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const late = new Promise<{ error: string }>((resolve) => {
      const giveUp = (): void => {
        this.#isStuck = true;
        resolve({ error: '[TimeoutError] the page database does not answer' });
      };
      timer = setTimeout(giveUp, this.#isStuck ? IMPATIENCE_MS : PATIENCE_MS);
    });
    const inTime = answering.then((answer) => {
      clearTimeout(timer);
      this.#isStuck = false;
      return answer;
    });
    return Promise.race([inTime, late]);
  }

  async #request<Value>(
    name: string,
    storeName: string,
    writes: IDBTransactionDurability | false,
    run: (store: IDBObjectStore) => IDBRequest<Value>,
  ): Promise<DbAnswer<Value>> {
    const start = performance.now();
    const opening = await this.openDb();
    if ('error' in opening) return opening;
    try {
      const transaction = writes
        ? opening.db.transaction(storeName, 'readwrite', { durability: writes })
        : opening.db.transaction(storeName, 'readonly');
      const finished = writes ? finish(transaction) : undefined;
      const answering = settle(run(transaction.objectStore(storeName)));
      // Writes have no time limit, since nobody waits for them.
      const answer = await (writes ? answering : this.#inTime(answering));
      const failure = await finished;
      if (failure && 'result' in answer) return failure;
      if (window._wvq_idx_db_log) {
        console.log(`[${name}] ${storeName}: ${Math.round(performance.now() - start)} ms`);
      }
      return answer;
    } catch (error) {
      if (window._wvq_idx_db_log) console.error(`[${name}]`, error);
      return { error };
    }
  }
}

/** The page's one database, whichever bundle asks first. */
export function pageDatabase(): PageDatabase {
  if (!window._plIndexedDb) {
    if (location.href.includes('_wvq_idx_db_log=1')) window._wvq_idx_db_log = true;
    window._plIndexedDb = new PageDatabase();
  }
  return window._plIndexedDb;
}

import { type DbOpening, openDatabase } from './open';

declare global {
  interface Window {
    _plIndexedDb?: PageDatabase;
    _wvq_idx_db_log?: boolean;
  }
}

/** What every operation resolves with; none rejects. */
export type DbAnswer<Value = unknown> = { result: Value } | { error: unknown };

type StoreAction = 'get' | 'put' | 'delete' | 'clear';

export interface DraftFiles {
  sid: string;
  files: Record<string, Blob>;
}

export interface Snapshot<Data = unknown> {
  id: string;
  data: Data;
}

const SNAPSHOTS = 'any_store';
const DRAFTS = 'draft_files';

function settle<Value>(request: IDBRequest<Value>): Promise<DbAnswer<Value>> {
  return new Promise((resolve) => {
    request.onsuccess = () => resolve(request);
    request.onerror = (event) => resolve({ error: event });
  });
}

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
  #writing = false;
  /** Snapshots that came while another was written: the newest of each key. */
  readonly #waiting = new Map<string, unknown>();

  openDb = (): Promise<DbOpening> => {
    this.#opening ??= openDatabase();
    return this.#opening;
  };

  getAnyStore = <Data = unknown>(key: string): Promise<DbAnswer<Snapshot<Data> | undefined>> =>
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

  delAnyStore = (key: string): Promise<DbAnswer> => {
    this.#waiting.delete(key);
    return this.readwriteStore({ storeName: SNAPSHOTS, action: 'delete', data: key });
  };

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
    return this.#request('readwriteStore', storeName, action !== 'get', run);
  };

  getAll = <Value = unknown>({ storeName }: { storeName: string }): Promise<DbAnswer<Value[]>> =>
    this.#request('getAll', storeName, false, (store) => store.getAll());

  #putSnapshot(key: string, data: unknown): Promise<DbAnswer> {
    return this.readwriteStore({
      storeName: SNAPSHOTS,
      action: 'put',
      data: { id: key, data } satisfies Snapshot,
    });
  }

  #writeNext(): void {
    for (const [key, data] of this.#waiting) {
      this.#waiting.delete(key);
      void this.setAnyStore(key, data);
      return;
    }
  }

  async #request<Value>(
    name: string,
    storeName: string,
    writes: boolean,
    run: (store: IDBObjectStore) => IDBRequest<Value>,
  ): Promise<DbAnswer<Value>> {
    const start = performance.now();
    const opening = await this.openDb();
    if ('error' in opening) return opening;
    try {
      const transaction = opening.db.transaction(storeName, writes ? 'readwrite' : 'readonly');
      const answer = await settle(run(transaction.objectStore(storeName)));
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
  if (location.href.includes('_wvq_idx_db_log=1')) window._wvq_idx_db_log = true;
  window._plIndexedDb ??= new PageDatabase();
  return window._plIndexedDb;
}

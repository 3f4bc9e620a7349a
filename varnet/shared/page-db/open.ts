import { wait } from '../answers/wait';

export type DbOpening = { db: IDBDatabase } | { error: string };

const NAME = 'Pellin_IM';
const VERSION = 2;

function log(...values: unknown[]): void {
  if (window._wvq_idx_db_log) console.log('[page database]', ...values);
}

function upgrade(db: IDBDatabase, from: number): void {
  if (from === 0) {
    const drafts = db.createObjectStore('draft_files', { keyPath: 'sid' });
    drafts.createIndex('sid', 'sid', { unique: true });
  }
  const snapshots = db.createObjectStore('any_store', { keyPath: 'id' });
  snapshots.createIndex('id', 'id', { unique: true });
}

function watch(db: IDBDatabase, onClosed: () => void): void {
  db.onerror = (event) => log('error', event);
  // The browser closes the database if the disk fails.
  db.onclose = () => {
    log('closed');
    onClosed();
  };
  // Another page waits for a newer version, and could not open it while this one holds on.
  db.onversionchange = () => {
    log('version changes');
    db.close();
    onClosed();
  };
}

function open(onClosed: () => void): Promise<DbOpening> {
  return new Promise((resolve) => {
    if (typeof indexedDB === 'undefined') {
      resolve({ error: '[OpenError] this page offers no indexed database' });
      return;
    }
    try {
      const request = indexedDB.open(NAME, VERSION);
      request.onupgradeneeded = (event) => {
        log('upgrade from', event.oldVersion);
        upgrade(request.result, event.oldVersion);
      };
      request.onsuccess = () => {
        log('open');
        watch(request.result, onClosed);
        resolve({ db: request.result });
      };
      request.onerror = () => resolve({ error: `[OpenError]${request.error}` });
    } catch (error) {
      resolve({ error: `[OpenError]${error}` });
    }
  });
}

/** How the browser calls files that it can't make sense of. A full disk has another name. */
const BROKEN = 'UnknownError';
/** A browser that ends just now holds the files for a moment. */
const ENDING_MS = 300;

let isDropped = false;

const isBroken = (answer: DbOpening): boolean => 'error' in answer && answer.error.includes(BROKEN);

/**
 * Opens the database. If its files are damaged, the host deletes them: their content is lost, but
 * new data can be stored again.
 */
export async function openDatabase(onClosed: () => void): Promise<DbOpening> {
  const drop = window._zx_funs?.dropPageDatabase;
  const answer = await open(onClosed);
  if (!isBroken(answer) || !drop || isDropped) return answer;
  await wait(ENDING_MS);
  const again = await open(onClosed);
  if (!isBroken(again) || isDropped) return again;
  isDropped = true;
  // A host that can't is no reason for the client not to go on without its database.
  await drop().catch((error: unknown) => log('not dropped', error));
  return open(onClosed);
}

import { local, type StorageWrapper, session } from '../../../shared/page/storage';

interface Credentials {
  refreshToken: string;
  cid: string;
  uid: string;
}

type Field = keyof Credentials;

const FIELDS: Field[] = ['refreshToken', 'cid', 'uid'];

/** In the desktop client what must stay secret lies in the host's store, never in the page's storage. */
const vault = () => window.zxBridge?.secrets;

/** What this page has read or changed. The host's store follows a moment later. */
const known = new Map<string, string | null>();

function readSecret(name: string): string | null {
  if (!known.has(name)) known.set(name, vault()?.read(name) || null);
  return known.get(name) ?? null;
}

async function keepSecret(name: string, value: string | null | undefined): Promise<void> {
  const store = vault();
  if (!store) return;
  known.set(name, value || null);
  if (!value) await store.remove(name);
  // Where the system can't encrypt, nothing is kept.
  else if (!(await store.keep(name, value)) && known.get(name) === value) known.set(name, null);
}

function readLasting(field: Field): string | null {
  // Reading a secret from the host blocks the page, so it is skipped if no user is stored.
  if (field === 'refreshToken' && vault()) return local.get('uid') ? readSecret(field) : null;
  return local.get<string>(field);
}

function write(storage: StorageWrapper, values: Partial<Credentials>): void {
  for (const field of FIELDS) storage.set(field, values[field] ?? null);
}

function writeLasting(values: Partial<Credentials>): void {
  if (!vault()) {
    write(local, values);
    return;
  }
  write(local, { ...values, refreshToken: undefined });
  void keepSecret('refreshToken', values.refreshToken);
}

/** What the next automatic login needs: the lasting copy, else that of this page. */
export function readCredentials(): { [Name in Field]: string | null } {
  const [refreshToken, cid, uid] = FIELDS.map(
    (field) => readLasting(field) || session.get<string>(field),
  );
  return { refreshToken: refreshToken ?? null, cid: cid ?? null, uid: uid ?? null };
}

/** After a login: for good when the user wants to be logged in automatically, else for this page. */
export function keepCredentials(values: Credentials, isAuto: boolean): void {
  if (isAuto) writeLasting(values);
  else clearLasting();
  // The host may be unable to keep a secret, and a reload needs it all the same.
  write(session, isAuto && !vault() ? {} : values);
}

/** After a refresh: the old token is worth nothing any more, wherever it lies. */
export function renewCredentials(values: Credentials): void {
  write(session, values);
  if (readLasting('refreshToken')) writeLasting(values);
}

/** The server has changed the refresh token of the login that is kept. */
export function renewRefreshToken(refreshToken: string): void {
  const { uid, cid } = readCredentials();
  if (uid && cid) renewCredentials({ refreshToken, uid, cid });
}

function clearLasting(): void {
  // The host's store may still have a token that the page's storage has lost.
  if (vault() || FIELDS.some((field) => readLasting(field))) writeLasting({});
}

export function clearCredentials(): void {
  clearLasting();
  write(session, {});
}

export function clearRefreshToken(): void {
  local.set('refreshToken', null);
  session.set('refreshToken', null);
  void keepSecret('refreshToken', null);
}

export const readPassword = (): string | null => readSecret('password');

export const keepPassword = (password: string | null): Promise<void> =>
  keepSecret('password', password);

/** An earlier version kept a scrambled password here; whoever finds it can read it. */
export function dropFormerPassword(): void {
  local.remove('password');
}

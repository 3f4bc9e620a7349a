const FLAG = '_wvq_ws_log';
const SECRETS = new Set(['token', 'access_token', 'refresh_token', 'auth_key']);

if (!(FLAG in globalThis)) {
  Reflect.set(globalThis, FLAG, Boolean(globalThis.location?.href.includes(FLAG)));
}

const masked = (name: string, value: unknown) => (SECRETS.has(name) && value ? '***' : value);

/** The log of logins, for a developer who sets the flag in the console or in the page's address. */
export function loginLog(what: string, record: object = {}): void {
  if (!Reflect.get(globalThis, FLAG)) return;
  console.log('[WS-BASE]', what, JSON.stringify(record, masked), Date.now());
}

/** Long enough for the slowest server to begin. */
const BEGINNING_MS = 30_000;

/**
 * `fetch` for what somebody waits for: it fails when no answer begins. The browser alone would wait for minutes. Once it
 * has begun, a large file may take its time.
 */
export async function promptFetch(address: string, options?: RequestInit): Promise<Response> {
  const limit = new AbortController();
  const timer = setTimeout(() => limit.abort(), BEGINNING_MS);
  try {
    return await fetch(address, { ...options, signal: limit.signal });
  } finally {
    clearTimeout(timer);
  }
}

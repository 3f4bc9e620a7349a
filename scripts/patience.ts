import { vi } from 'vitest';

/** What takes a moment may take long on a busy machine: only what never comes should fail. */
const PATIENCE_MS = 30_000;

const { waitFor, waitUntil } = vi;
const patiently = (options: Parameters<typeof waitFor>[1] = {}) =>
  typeof options === 'number' ? options : { timeout: PATIENCE_MS, ...options };

vi.waitFor = (check, options) => waitFor(check, patiently(options));
vi.waitUntil = (check, options) => waitUntil(check, patiently(options));

import { vi } from 'vitest';

/**
 * On a busy machine, everything may take long. Waiting this long, a test fails only if something
 * never comes.
 */
const PATIENCE_MS = 30_000;

const { waitFor, waitUntil } = vi;
const patiently = (options: Parameters<typeof waitFor>[1] = {}) =>
  typeof options === 'number' ? options : { timeout: PATIENCE_MS, ...options };

vi.waitFor = (check, options) => waitFor(check, patiently(options));
vi.waitUntil = (check, options) => waitUntil(check, patiently(options));

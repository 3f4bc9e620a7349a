import { mkdirSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { vi } from 'vitest';
import type { RunningMiniApp } from '../running';
import { getApi } from '.';

/** A running app with folders of its own on the disk; a test adds what else it needs. */
export function fakeApp(parts: object = {}) {
  const root = mkdtempSync(join(tmpdir(), 'miniapp-'));
  const folder = (...names: string[]) => {
    const path = join(root, ...names);
    mkdirSync(path, { recursive: true });
    return path;
  };
  const stored = new Map<string, string>();
  const app = {
    root,
    app_cache_dir: folder('user', 'app'),
    pageDir: `${folder('html', 'app')}/`,
    getTempFilePath: (name: string) => join(folder('user', 'app', 'temp'), name),
    sessionStorage: new Map(),
    handedPaths: new Set<string>(),
    _currPageUrl: '',
    win: { isDestroyed: () => false },
    startParams: { app_id: '7', version_type: 'trial', client_ver: '6.1', clientUmid: 'id' },
    authParams: async () => ({ uid: '1', access_token: 't' }),
    appSdk: {
      call: vi.fn(async (): Promise<object> => ({ errCode: 0, errMsg: 'ok' })),
      previewImage: vi.fn(),
    },
    addressOutside: async (address: string) => `outside:${address}`,
    sendToWeb: vi.fn(),
    log: vi.fn(),
    show: vi.fn(),
    getStorage: (key: string) => stored.get(key),
    setStorage: (key: string, value: string) => Boolean(stored.set(key, value)),
    removeStorage: (key: string) => stored.delete(key) || true,
    ...parts,
  };
  return app as unknown as RunningMiniApp & typeof app;
}

/** As the runtime does it: what a handler throws at once fails the call as what it fails with later. */
export async function call(app: RunningMiniApp, key: string, data?: unknown): Promise<unknown> {
  return getApi(key)?.(data, app);
}

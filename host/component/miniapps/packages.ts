import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fill } from '../../../words/fill';
import { words } from '../../language';
import { fields, isFields, text } from '../util/read';
import type { AppInfo, AppManifest } from './channels';
import { getFileMd5 } from './digest';
import { MiniAppError } from './error';
import { type Folders, isPlainName } from './folders';
import { downloadAsync, encodeForm, postFormAsync, requestAsync } from './http';
import type { AuthParams } from './running';
import { unzipToDir } from './unzip';

/** Where the developer of an app serves its pages. */
export const DEV_SERVER = 'http://127.0.0.1:3360/';

/** What the fetching of a mini-app needs of it, and tells it. */
interface Fetching {
  readonly folders: Folders;
  readonly startParams: { web_client: string; app_id: string; version_type: string };
  appInfo?: AppInfo;
  authParams(): Promise<AuthParams>;
  log(...values: unknown[]): void;
  /** False once the app's window has closed: another start may be using the same folder. */
  isRunning(): boolean;
}

interface Zip {
  fid: string;
  md5: string;
  filepath: string;
}

/**
 * Brings the app's pages into their folder. Never rejects. If the app has ended meanwhile, the
 * result is an error.
 */
export async function downloadMiniapp(app: Fetching): Promise<AppManifest | MiniAppError> {
  const { folders } = app;
  const { html_dir } = folders;
  const { makeNetwork, makeFilesystem, makeUnzip, makeJson } = MiniAppError;
  try {
    const zips = await failingAs(makeNetwork, () => fetchZips(app));
    return await inTurn(html_dir, async () => {
      goOn(app);
      await failingAs(makeFilesystem, async () => folders.empty(html_dir));
      for (const { filepath } of zips) {
        goOn(app);
        await failingAs(makeUnzip, () => unzipToDir(filepath, html_dir));
      }
      goOn(app);
      return await failingAs(makeJson, () => readManifest(join(html_dir, 'app.json')));
    });
  } catch (error) {
    return MiniAppError.has(error) ?? MiniAppError.make('unknown', undefined, textOf(error));
  }
}

/** The same for its developer, who serves the pages himself. */
export async function downloadMiniappDevmode(app: Fetching): Promise<AppManifest | MiniAppError> {
  const url = `${DEV_SERVER}app.json`;
  try {
    await getAppInfo(app);
    const { body } = await requestAsync({ url, retType: 'json' });
    return { ...fields(body), devServerMode: true };
  } catch (error) {
    const detail = String(MiniAppError.has(fields(error).error) ?? error);
    const show = fill(words().miniApp.noDevServer, [url, detail]);
    return MiniAppError.make('network', show, detail);
  }
}

/** Fetches a file of the messaging server. */
export async function downloadByFid(app: Fetching, fid: string, path: string): Promise<void> {
  const query = encodeForm({ ...(await app.authParams()), fid, format: 'binary' });
  const url = `${app.startParams.web_client}/file/get?${query}`;
  const { 'Response-Code': code } = await downloadAsync(url, {}, path);
  // Only failures have this header; the body is then no file.
  if (code && Number(code) !== 0) throw new Error(`file/get failed ${code}`);
}

/**
 * Fetches the shared package first and then the app's own, whose files replace those of the first.
 */
async function fetchZips(app: Fetching): Promise<Zip[]> {
  const { package_fid, md5, public_package_config: shared } = await getAppInfo(app);
  const zips = [
    getZipInfo(app, text(shared?.fid), text(shared?.md5)),
    getZipInfo(app, text(package_fid), text(md5)),
  ];
  for (const zip of zips) {
    app.log(await downloadWithCache(app, zip), zip.filepath);
    goOn(app);
  }
  return zips;
}

const getZipInfo = ({ folders }: Fetching, fid: string, md5: string): Zip => ({
  fid,
  md5,
  filepath: folders.getZipPath(fid),
});

async function getAppInfo(app: Fetching): Promise<NonNullable<AppInfo['datas']>> {
  app.log('getAppInfo start');
  const { web_client, app_id, version_type } = app.startParams;
  const record = { ...(await app.authParams()), app_id, version_type };
  const { body } = await postFormAsync(`${web_client}/im/worktable/getAppInfo`, record);
  goOn(app);
  if (fields(body).err_code !== '0') throw MiniAppError.makeJson(body);
  const info = body as AppInfo;
  const { name, package_fid, public_package_config } = fields(info.datas);
  // The ids become file names.
  const fids = [package_fid, fields(public_package_config).fid].map((fid) => text(fid));
  if (!name || !fids.every(isPlainName)) {
    throw MiniAppError.make('json', words().miniApp.badPackage, body);
  }
  app.appInfo = info;
  return info.datas ?? {};
}

async function downloadWithCache(
  app: Fetching,
  { fid, md5, filepath }: Zip,
): Promise<'use cache' | 'use download'> {
  if ((await getFileMd5(filepath)) === md5) return 'use cache';
  await downloadByFid(app, fid, filepath);
  if ((await getFileMd5(filepath)) === md5) return 'use download';
  throw new Error(`md5 check failed ${filepath}`);
}

async function readManifest(path: string): Promise<AppManifest> {
  const manifest: unknown = JSON.parse(await readFile(path, 'utf8'));
  if (!isFields(manifest)) throw new Error('This is no manifest');
  return manifest;
}

function goOn(app: Fetching): void {
  if (!app.isRunning()) throw new Error('The app has ended');
}

/** Runs a step. If it fails without a `MiniAppError`, the error becomes one that `make` makes. */
async function failingAs<Value>(
  make: (detail: unknown) => MiniAppError,
  step: () => Promise<Value>,
): Promise<Value> {
  try {
    return await step();
  } catch (error) {
    throw MiniAppError.has(error) ?? make(textOf(error));
  }
}

const textOf = (error: unknown) => (error instanceof Error ? error.message : JSON.stringify(error));

const lastIn = new Map<string, Promise<unknown>>();

/** An app may be started anew while its last start still unpacks into the same folder. */
function inTurn<Value>(folder: string, work: () => Promise<Value>): Promise<Value> {
  const turn = (lastIn.get(folder) ?? Promise.resolve()).then(work, work);
  lastIn.set(folder, turn);
  return turn;
}

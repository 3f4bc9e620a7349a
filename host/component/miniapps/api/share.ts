import { readFile, rm, stat, writeFile } from 'node:fs/promises';
import { isWebAddress } from '../../util/address';
import { type Fields, fields, text } from '../../util/read';
import { getMD5 } from '../digest';
import { downloadAsync, MultipartData, postMultipartAsync } from '../http';
import { isHomeOrTab, readTopPages } from '../page-paths';
import type { RunningMiniApp } from '../running';
import { makeTxid } from '../txid';
import { packagePath } from './allowed-paths';
import type { Handlers } from './handler';
import { outside, turns } from './turns';

/**
 * An app may open another only this often. If two open each other again and again, the user has
 * time to close one.
 */
const starting = turns(1, 3000);

export const share: Handlers = {
  async 'biz.util.navigateToMiniProgram'(data, app) {
    const { appId, envVersion, path } = fields(data);
    await starting(app, () => app.startOtherMiniApp(text(appId), text(envVersion), text(path)));
  },

  /** Lets the user send the app, or a page of it, to others. */
  'biz.util.shareApp': (data, app) => outside(app, () => shareApp(fields(data), app)),
};

async function shareApp({ title, path, imageUrl }: Fields, app: RunningMiniApp): Promise<unknown> {
  const { name, package_fid, logo_media_id } = app.appInfo?.datas ?? {};
  const { version_type, app_id } = app.startParams;
  // If the picture can't be uploaded, the app is shared without one.
  const img_fid = await uploadPicture(text(imageUrl), app).catch((error: unknown) =>
    app.log('no picture to share', error),
  );
  return app.appSdk.call('shareApp', {
    ...(img_fid && { img_fid }),
    title: text(title) || name,
    path: text(path) || pageToShare(app),
    style: 0,
    showImg: 1,
    fId: package_fid,
    logo_media_id,
    name,
    version_type,
    appId: app_id,
  });
}

/**
 * The page to name in the share. The home page and tabs needn't be named: the app opens there
 * anyway.
 */
function pageToShare({ _currPageUrl, appJson }: RunningMiniApp): string | undefined {
  return _currPageUrl && !isHomeOrTab(readTopPages(appJson), _currPageUrl)
    ? _currPageUrl
    : undefined;
}

async function uploadPicture(imageUrl: string, app: RunningMiniApp): Promise<string> {
  const own = app.getTempFilePath(`${makeTxid()}.png`);
  try {
    return await upload(await makePicture(imageUrl, own, app), app);
  } finally {
    await rm(own, { force: true });
  }
}

/** The address of a picture, the name of one in the package, or else what the user sees right now. */
async function makePicture(imageUrl: string, own: string, app: RunningMiniApp): Promise<string> {
  if (isWebAddress(imageUrl)) await downloadAsync(imageUrl, {}, own);
  else if (imageUrl) return packagePath(imageUrl, app);
  else await writeFile(own, (await app.capture()) ?? '');
  return own;
}

async function upload(path: string, app: RunningMiniApp): Promise<string> {
  const { size } = await stat(path).catch(() => ({ size: 0 }));
  if (!size) throw new Error('file size err');
  const content = await readFile(path);
  if (!content.length) throw new Error('file no content');
  const form = new MultipartData();
  form.appendMap({
    ...(await app.authParams()),
    md5: getMD5(content),
    size,
    partition: `0-${size}`,
    type: 'image',
  });
  form.appendFile('file', content, path);
  form.end();
  const url = `${app.startParams.web_client}/file/upload`;
  const { body } = await postMultipartAsync(url, {}, form, 'json');
  return text(fields(body).fid);
}

import { existsSync } from 'node:fs';
import { clipboard, type NativeImage, nativeImage } from 'electron';

const REDIRECTS = [301, 302, 303, 307, 308];
const MAX_REDIRECTS = 5;

/** Puts the image of a local file or a web address on the clipboard. */
export async function copyImg(address: string): Promise<boolean> {
  try {
    const image = await readImage(address);
    if (!image || image.isEmpty()) return false;
    clipboard.writeImage(image);
    return true;
  } catch (error) {
    console.warn('The image was not copied:', error);
    return false;
  }
}

async function readImage(address: string): Promise<NativeImage | undefined> {
  if (/^file:[\\/]+/.test(address)) {
    const path = findFile(address);
    return path === undefined ? undefined : nativeImage.createFromPath(path);
  }
  return /^https?:\/\//.test(address)
    ? nativeImage.createFromBuffer(await download(address))
    : undefined;
}

/** Pages write the path as it stands, or as an address with escapes and a "#" part. */
function findFile(address: string): string | undefined {
  const rest = address.replace(/^file:[\\/]+/, '');
  const path = /^[a-z]:/i.test(rest) ? rest : `/${rest}`;
  const bare = path.replace(/#.*$/, '');
  return [path, bare, readEscapes(bare)].find(existsSync);
}

function readEscapes(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    // The "%" is part of the file's name, not an escape.
    return path;
  }
}

async function download(address: string): Promise<Buffer> {
  let url = new URL(address);
  for (let hop = 0; hop <= MAX_REDIRECTS; hop += 1) {
    const response = await fetch(url, { redirect: 'manual' });
    const location = response.headers.get('location');
    if (!REDIRECTS.includes(response.status) || !location) {
      return Buffer.from(await response.arrayBuffer());
    }
    url = new URL(location, url);
    if (!/^https?:$/.test(url.protocol)) throw new Error(`Redirected to ${url.protocol}`);
  }
  throw new Error('Too many redirects');
}

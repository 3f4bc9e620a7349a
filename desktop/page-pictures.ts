import { clipboard } from './clipboard';
import type { Tab } from './engine/tab';
import { toPng } from './helper-page';
import { nativeImage } from './native-image';

/** Runs in the page, from its source text: only the page itself can read what it made. */
async function readOwn(url: string): Promise<string> {
  const blob = await (await fetch(url)).blob();
  return new Promise((resolve) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result).replace(/^[^,]*,/, ''));
    reader.readAsDataURL(blob);
  });
}

/** The bytes of a picture that a page shows. */
export async function readPicture(tab: Tab, url: string): Promise<Buffer> {
  if (/^(blob|data):/.test(url)) {
    const text = await tab.evaluate(`(${readOwn})(${JSON.stringify(url)})`);
    return Buffer.from(String(text), 'base64');
  }
  const { content, base64Encoded } = await tab.session.send('Page.getResourceContent', {
    frameId: tab.id,
    url,
  });
  return Buffer.from(content, base64Encoded ? 'base64' : 'utf8');
}

export async function copyPicture(picture: Buffer): Promise<void> {
  clipboard.writeImage(nativeImage.createFromBuffer(await toPng(picture)));
}

/** The part of a rectangle that lies within the page. */
export function crop(area: Electron.Rectangle, page: Electron.Size): Electron.Rectangle {
  const x = Math.max(0, area.x);
  const y = Math.max(0, area.y);
  return {
    x,
    y,
    width: Math.min(page.width, area.x + area.width) - x,
    height: Math.min(page.height, area.y + area.height) - y,
  };
}

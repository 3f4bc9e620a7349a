import type { WatchedFrame } from './engine/frames';

/** Runs in the page, from its source text: only the page itself can read what it made. */
async function readOwn(url: string): Promise<string> {
  const blob = await (await fetch(url)).blob();
  return new Promise((resolve) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result).replace(/^[^,]*,/, ''));
    reader.readAsDataURL(blob);
  });
}

/** The bytes of a picture that a frame shows. */
export async function readPicture(frame: WatchedFrame, url: string): Promise<Buffer> {
  const { session, id, world } = frame;
  if (/^(blob|data):/.test(url)) {
    const expression = `(${readOwn})(${JSON.stringify(url)})`;
    const read = { expression, contextId: world, awaitPromise: true, returnByValue: true };
    const { result } = await session.send('Runtime.evaluate', read);
    return Buffer.from(String(result.value), 'base64');
  }
  const { content, base64Encoded } = await session.send('Page.getResourceContent', {
    frameId: id,
    url,
  });
  return Buffer.from(content, base64Encoded ? 'base64' : 'utf8');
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

/** The same part as the engine counts it, by pixels that no zoom enlarges. */
export function enlarge({ x, y, width, height }: Electron.Rectangle, zoom: number) {
  return { x: x * zoom, y: y * zoom, width: width * zoom, height: height * zoom, scale: 1 };
}

import { Latest } from '../../../shared/answers/latest';
import zxFuns from '../../../shared/host/zx-funs';
import type { Display, PictureView } from './controller';
import type { Direction } from './older-pictures';

/**
 * The address as the host's window can load it: that is another page, which knows neither our
 * folder nor our `blob:` addresses.
 */
async function addressForOthers(url: string): Promise<string> {
  if (!url.startsWith('blob:')) return new URL(url, location.href).href;
  const picture = await (await fetch(url)).blob();
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(picture);
  });
}

/** The desktop client's own window for pictures. */
export function hostWindow(turn: (direction: Direction) => void): Display {
  const latest = new Latest();
  let isOpen = false;
  /**
   * Whether the host hasn't heard of the opening yet. The picture that it hears of first then opens
   * the window, even if the user has paged on.
   */
  let isOpening = false;
  const show = ({ width, height, ...view }: PictureView) => {
    // The window says itself what it can't load.
    const address = addressForOthers(view.url).catch(() => view.url);
    return latest.use(address, (url) => {
      const size = width && height ? { width, height } : {};
      void zxFuns.openPicPreview({
        datas: { ...view, url },
        tag: isOpening ? undefined : 'turnThePage',
        ...size,
      });
      isOpening = false;
    });
  };

  if (zxFuns.picEvtKey) {
    zxFuns.receive(zxFuns.picEvtKey, (_event, { action, data } = {}) => {
      if (action === 'turnThePage' && (data === 'up' || data === 'down')) turn(data);
      else if (action === 'closed') isOpen = false;
      else console.warn('错误的图片查看器事件消息：', action);
    });
  }
  return {
    open(view) {
      isOpen = true;
      isOpening = true;
      void show(view);
    },
    update: (view) => void show(view),
    isOpen: () => isOpen,
  };
}

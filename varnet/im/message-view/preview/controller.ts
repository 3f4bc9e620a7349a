import { imgDefault, imgError } from '../../../shared/app-config/constants';
import { type Direction, nextPictures } from './older-pictures';
import { findPicture } from './picture-address';
import { type PictureEntry, type PreviewRequest, picturesOf } from './pictures';

/** What a display shows. */
export interface PictureView {
  url: string;
  status: 'loading' | 'done' | 'error';
  /** There is more than this picture. */
  isMultiple: boolean;
  isFirstImg: boolean;
  isLastImg: boolean;
  /** Pixels of the picture, by which the first one sizes its window. */
  width?: number;
  height?: number;
}

export interface Display {
  /** Shows the first picture of an opening. */
  open(view: PictureView): void;
  /** Shows another picture, or the same one once its full size is there. */
  update(view: PictureView): void;
  /** Somebody looks at it. */
  isOpen(): boolean;
}

interface Opened {
  /** Oldest first. */
  pictures: PictureEntry[];
  index: number;
  readonly known: Set<string>;
  readonly conversation?: { sessionId: string; sessionType: string };
  /** Whether there is nothing more to ask for in that direction. */
  readonly isEnd: Record<Direction, boolean>;
  readonly size: Partial<Record<'width' | 'height', number>>;
  /** More of them are on their way. */
  isExtending?: boolean;
}

/** The pictures that the viewer pages through; it goes on into the older ones of the conversation. */
export class PicPreviewBase {
  readonly #display: Display;
  #opened?: Opened;

  constructor(display: Display) {
    this.#display = display;
  }

  readonly open = (request: PreviewRequest): void => {
    const { defFid, width, height, sessionId, sessionType } = request;
    const pictures = picturesOf(request);
    const index = pictures.findIndex(
      ({ fid }) => String(fid) === String(defFid || pictures[0]?.fid),
    );
    this.#opened = {
      pictures,
      index: Math.max(0, index),
      known: new Set(pictures.map(({ fid }) => String(fid))),
      conversation: sessionId && sessionType ? { sessionId, sessionType } : undefined,
      // The viewer opens among the newest pictures, so that only older ones can follow.
      isEnd: { up: !sessionId, down: true },
      size: width && height ? { width, height } : {},
    };
    this.#display.open(this.#look());
  };

  readonly turn = async (direction: Direction): Promise<void> => {
    const opened = this.#opened;
    if (!opened?.pictures.length || opened.isExtending) return;
    const next = opened.index + (direction === 'up' ? -1 : 1);
    if (opened.pictures[next]) opened.index = next;
    else {
      opened.isExtending = true;
      await this.#extend(opened, direction);
      opened.isExtending = false;
    }
    // It may have been closed, or opened on something else.
    if (opened === this.#opened) this.#display.update(this.#look());
  };

  /** What couldn't be had over a broken line is there now. */
  readonly renew = (): void => {
    if (this.#opened && this.#display.isOpen()) this.#display.update(this.#look());
  };

  readonly close = (): void => {
    this.#opened = undefined;
  };

  async #extend(opened: Opened, dir: Direction): Promise<void> {
    const { conversation, pictures, index, known, isEnd } = opened;
    const msgId = pictures[index]?.msgId;
    if (!msgId || !conversation) {
      isEnd[dir] = true;
      return;
    }
    const page = await nextPictures({ ...conversation, msgId, dir });
    if (page.isLast) isEnd[dir] = true;
    const fresh = page.pictures.filter(({ fid }) => !known.has(String(fid)));
    // If all pictures of the page are known, paging goes on from the last of them.
    const added = fresh.length > 0 ? fresh : page.pictures.slice(0, 1);
    if (added.length === 0) return;
    for (const { fid } of added) known.add(String(fid));
    opened.pictures = dir === 'up' ? [...added, ...pictures] : [...pictures, ...added];
    opened.index = dir === 'up' ? added.length - 1 : pictures.length;
  }

  /** The current picture; its full size follows as soon as somebody knows where it is. */
  #look(): PictureView {
    const picture = this.#opened?.pictures[this.#opened.index];
    if (!picture) return this.#view(imgError, 'error');
    if (picture.originUrl) return this.#view(picture.originUrl, 'done');
    void this.#findOriginal(picture);
    return this.#view(picture.thumbnailUrl || imgDefault, 'loading');
  }

  async #findOriginal(picture: PictureEntry): Promise<void> {
    const { fid, fuid } = picture;
    const { url, answer } = await findPicture({ fid: String(fid), fuid, fromCache: true });
    if (url) picture.originUrl = url;
    else console.warn('请求图片地址失败：', answer);
    const opened = this.#opened;
    if (opened?.pictures[opened.index] !== picture) return;
    this.#display.update(this.#view(url || imgError, 'done'));
  }

  #view(url: string, status: PictureView['status']): PictureView {
    const { pictures = [], index = 0, conversation, isEnd, size } = this.#opened ?? {};
    const isMultiple = pictures.length > 1 || conversation !== undefined;
    const isFirstImg = !isMultiple || (isEnd?.up === true && index === 0);
    const isLastImg = !isMultiple || (isEnd?.down === true && index === pictures.length - 1);
    return { url, status, isMultiple, isFirstImg, isLastImg, ...size };
  }
}

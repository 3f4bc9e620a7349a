import type { BrowserWindow, Event } from 'electron';
import { closeNoticePrefix, type HostResult } from '../../channel';
import type { MainLogic } from '../../main-logic';
import type { HostWindow, Page } from '../../types';
import { text } from '../util/read';
import { callOffQuit } from '../window/quitting';
import { operations } from './operations';
import { isOurAddress } from './trust';
import { windowOf } from './window-of';

type Blocker = (event: Event) => void;

/** The blocks of each window by their ids; they stay when its page reloads. */
const _BC_Cbks = new WeakMap<BrowserWindow, Map<string, Blocker>>();

/**
 * If the user tries again to close a stranger's window within this time, it closes, as in any
 * browser.
 */
const MEANT_WITHIN_MS = 30_000;

/** The last attempt that a stranger's page has stopped, by its window. */
const stopped = new WeakMap<BrowserWindow, { event: Event; at: number }>();

/**
 * Whether a page may stop this attempt to close its window. A window may have several blocks, which
 * all hear of the same attempt.
 */
function mayStop(main: MainLogic, win: BrowserWindow, page: Page, event: Event): boolean {
  if (page.isDestroyed() || isOurAddress(main, page.getURL())) return true;
  const last = stopped.get(win);
  if (last && last.event !== event && performance.now() - last.at < MEANT_WITHIN_MS) return false;
  stopped.set(win, { event, at: performance.now() });
  return true;
}

const failure = (errMsg: string): HostResult => ({ errCode: -1, errMsg });

/** A page holds its window open, hears of every attempt to close it, and decides. */
export function closeBlockOperations(main: MainLogic) {
  return operations({
    onBeforeClose(data, page): HostResult & { cbkId?: string } {
      const cbkId = text(data);
      const win = windowOf(page);
      if (!page || !win) return failure('运行环境异常，未找到要阻止关闭的窗口。');
      const blocks = _BC_Cbks.get(win) ?? new Map<string, Blocker>();
      if (!cbkId || blocks.has(cbkId)) {
        return failure('重复的异常参数，未能启动窗口关闭拦截。');
      }
      const blocker = makeBlocker(main, win, page, cbkId);
      _BC_Cbks.set(win, blocks.set(cbkId, blocker));
      win.on('close', blocker);
      return { errCode: 0, errMsg: 'ok', cbkId };
    },

    offBeforeClose(data, page): HostResult & { cbkId?: string } {
      const cbkId = text(data);
      const { win, blocks, missing } = findBlocks(page);
      if (!blocks) return failure(missing);
      const blocker = blocks.get(cbkId);
      if (!blocker) return failure('参数异常，未能取消窗口关闭拦截。');
      win.removeListener('close', blocker);
      blocks.delete(cbkId);
      return { errCode: 0, errMsg: 'ok', cbkId };
    },

    clearBeforeClose(_data, page): HostResult {
      const { win, blocks, missing } = findBlocks(page);
      if (!blocks) return failure(missing);
      for (const blocker of blocks.values()) win.removeListener('close', blocker);
      blocks.clear();
      return { errCode: 0, errMsg: 'ok' };
    },
  });
}

function makeBlocker(main: MainLogic, win: HostWindow, page: Page, cbkId: string): Blocker {
  return (event) => {
    if (!mayStop(main, win, page, event)) return;
    event.preventDefault();
    const wasQuitting = callOffQuit();
    // A page can close its window by itself, too: from behind, a stranger's would take the keys by that.
    const isOurs = page.isDestroyed() || isOurAddress(main, page.getURL());
    if (isOurs || wasQuitting || win.isFocused()) win.plCustomizedShow();
    else win.flashFrame(true);
    if (!page.isDestroyed()) page.send(closeNoticePrefix + cbkId);
  };
}

type Found =
  | { win: BrowserWindow; blocks: Map<string, Blocker>; missing?: undefined }
  | { win?: undefined; blocks?: undefined; missing: string };

function findBlocks(page?: Page): Found {
  const win = windowOf(page);
  if (!win) return { missing: '运行环境异常，未找到目标窗口。' };
  const blocks = _BC_Cbks.get(win);
  return blocks ? { win, blocks } : { missing: '窗口未启用 onBeforeClose 截获。' };
}

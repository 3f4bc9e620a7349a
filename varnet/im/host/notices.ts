import type { DesktopNotice } from '../../globals';
import { defAvatar } from '../../shared/app-config';
import zxFuns from '../../shared/host/zx-funs';
import { bus } from '../../shared/page';
import { im } from '../../shared/page/event-names';
import { getAliasById } from '../../shared/records';
import { beginningOf } from '../../shared/values/beginning';

const SHOWN_MS = 6000;

/** Asks the user once; a refusal switches notices off until the preferences say otherwise. */
async function isAllowed(): Promise<boolean> {
  if (zxFuns.getNotifyClosed() || !('Notification' in window)) return false;
  if (Notification.permission === 'granted') return true;
  if ((await Notification.requestPermission()) !== 'denied') return true;
  zxFuns.setNotifyClosed(true);
  return false;
}

/** The system's notifications, one for each tag. */
export class Notices {
  readonly open = new Map<string, { notice: Notification; timer?: number }>();
  /** The newest for each tag, which may still wait for the user's permission. */
  readonly #wanted = new Map<string, DesktopNotice>();

  readonly send = async (options: DesktopNotice): Promise<void> => {
    const { tag, title, body, avatarUrl, onClick, isLasting = false } = options;
    this.#wanted.set(tag, options);
    if (!(await isAllowed()) || this.#wanted.get(tag) !== options) return;
    this.#end(tag);
    const heading = (!onClick && getAliasById(tag)) || title;
    const notice = new Notification(beginningOf(heading), {
      tag,
      body: beginningOf(body),
      icon: onClick ? avatarUrl : avatarUrl || defAvatar,
      silent: true,
      // Else some systems take it away by themselves.
      requireInteraction: isLasting,
    });
    const timer = isLasting ? undefined : window.setTimeout(() => this.#end(tag), SHOWN_MS);
    this.open.set(tag, { notice, timer });
    const isOpen = () => this.open.get(tag)?.notice === notice;
    notice.onclose = () => {
      if (isOpen()) this.#end(tag);
    };
    // `close()` does nothing while the browser loads the picture, so a notification that was closed
    // by then is closed once it shows.
    notice.onshow = () => {
      if (!isOpen()) notice.close();
    };
    notice.onclick = () => {
      if (onClick) onClick();
      else bus()?.emit(im.createSession, { sessionId: tag });
      void zxFuns.comeToFront();
      // In a browser the page brings itself to the front.
      window.focus();
      this.close(tag);
    };
  };

  readonly close = (tag: string): void => {
    this.#wanted.delete(tag);
    this.#end(tag);
  };

  closeAll(): void {
    this.#wanted.clear();
    for (const tag of this.open.keys()) this.#end(tag);
  }

  #end(tag: string): void {
    const shown = this.open.get(tag);
    this.open.delete(tag);
    clearTimeout(shown?.timer);
    shown?.notice.close();
  }
}

/*
 * Collects unread entries from several origins, sorts them by time and sends them to the host.
 * `watch` follows the page's conversations and feeds them to `set` as 'im', while other modules
 * call `set` with an origin of their own. After a delay `#update` merges the list into `entries`,
 * and a click reported by the host finds its handler there by key.
 */
import { autorun } from 'mobx';
import type { MsgBoxEntry, ZxDesktop } from '../../globals';
import { choosePlace } from '../../shared/answers/here';
import zxFuns from '../../shared/host/zx-funs';
import { bus, imComputed } from '../../shared/page';
import { im } from '../../shared/page/event-names';
import { beginningOf } from '../../shared/values/beginning';
import type { SessionView } from '../store/views';

const DEBUG_FLAG = 'show_msg_box_log=1';
const UPDATE_DELAY = 200;
/** The window comes to the front first. */
const CLICK_DELAY = 300;

const isDebugging = location.href.includes(DEBUG_FLAG);
/** Other systems have no box, but developers can look at it there. */
const isOn = zxFuns.isWindows || isDebugging;

/** Shows the box on any system, from the page's next start on. */
export async function debugMessageBox(): Promise<void> {
  await zxFuns.send('_initMsgBox', 'debug');
  // Assigning `search` reloads the page, and `isDebugging` is then worked out anew.
  location.search += `${location.search ? '&' : '?'}${DEBUG_FLAG}`;
}

/** Muted conversations count only when they mention the user. */
function countOf({ mark, isCall, flags }: SessionView): number {
  const unread = Number(mark) || 0;
  // From here on the conversation is muted: with 5 unread messages it counts 1 if it mentions the
  // user, else 0.
  if (unread <= 0 || Number(isCall) !== 1) return unread;
  return Number(flags?.at) === 1 ? 1 : 0;
}

function entryOf(session: SessionView | undefined): MsgBoxEntry[] {
  const count = session ? countOf(session) : 0;
  if (!session || count <= 0) return [];
  // `updateTime` is multiplied by 1000, so '10' gives 10_000. A missing time would give NaN and
  // upset the sorting, hence the 0.
  const { id, type, title = '', msgTxt = '', avatar, avatarUrl, updateTime } = session;
  return [
    {
      key: `ses_${type}_${id}`,
      icon: imComputed()?.session.getAvatarUrl(avatar, avatarUrl, id) ?? '',
      name: title,
      msg: msgTxt,
      count,
      ts: Number(updateTime) * 1000 || 0,
      onClick() {
        window.__zxByMsgBoxSid = id;
        bus()?.emit(im.createSession, { sessionId: id });
      },
    },
  ];
}

/** Feeds the host's box of unread conversations, which shows beside the tray on Windows. */
export class MessageBox {
  /**
   * Changed in place and never replaced, because `__zxDesktop__` holds this same array.
   */
  readonly entries: ZxDesktop['msgBoxConversations'][number][] = [];
  /**
   * One timer for each origin, so that a new list from one doesn't cancel another's.
   */
  readonly #timers = new Map<string, number>();
  #stopWatching: (() => void) | undefined;
  #clickTimer: number | undefined;

  readonly watch = (): void => {
    if (!isOn) return;
    this.#stopWatching?.();
    this.#stopWatching = autorun(
      () => {
        const sessions = imComputed()?.session.recentAllSessions ?? [];
        this.set(sessions.flatMap(entryOf), 'im');
      },
      { delay: UPDATE_DELAY },
    );
  };

  readonly set = (added: readonly MsgBoxEntry[] = [], origin = ''): void => {
    if (!isOn) return;
    // Of several lists from one origin within the delay, the last one wins.
    clearTimeout(this.#timers.get(origin));
    this.#timers.set(
      origin,
      window.setTimeout(() => this.#update(added, origin), UPDATE_DELAY),
    );
  };

  readonly clear = (): void => {
    this.entries.length = 0;
    this.set();
  };

  readonly onEvent = (_event: unknown, { key }: { key: string }): void => {
    const onClick = this.entries.find((entry) => entry.key === key)?.onClick;
    if (!isOn || !onClick) return;
    void zxFuns.comeToFront();
    clearTimeout(this.#clickTimer);
    // Taken at the click and asked when the timer fires, so that the click can still lapse in
    // between.
    const isWanted = choosePlace();
    this.#clickTimer = window.setTimeout(() => {
      if (isWanted()) onClick();
    }, CLICK_DELAY);
  };

  #update(added: readonly MsgBoxEntry[], origin: string): void {
    // A list replaces the earlier one of its origin. With an empty origin all entries stay, so
    // `clear` has to empty the array itself.
    const others = this.entries.filter((entry) => !origin || entry.origin !== origin);
    const all = [...others, ...added.map((entry) => ({ ...entry, origin }))];
    this.entries.splice(0, this.entries.length, ...all.sort((one, other) => other.ts - one.ts));
    if (isDebugging) console.log('MsgBox.conversations:', this.entries);
    // `onClick` stays in the page, as the host needs no more than the key to report a click.
    const conversations = this.entries.map(({ key, icon, name, msg, count, ts }) => ({
      key,
      icon,
      name: beginningOf(name),
      msg: beginningOf(msg),
      count,
      ts,
    }));
    void zxFuns.setMsgBoxConversations({ conversations });
  }
}

import { choosePlace } from '../../shared/answers/here';
import { wait } from '../../shared/answers/wait';
import { bus, mainAction, mainState } from '../../shared/page';
import { im } from '../../shared/page/event-names';
import { foldAppId, foldGroupId } from '../../shared/records';
import { openOrCreateSession } from '../opener';
import { store } from '../store';

/** Time for the session list to redraw itself. */
const REDRAW_MS = 50;

const sidOf = (element: Element): string[] => {
  const sid = element.closest<HTMLElement>('[data-sid]')?.dataset.sid;
  return sid ? [sid] : [];
};

/** Rows with an unread number come before rows with a mere dot. */
function unreadIn(list: Element): string[] {
  for (const badge of ['.ses-mark-num', '.ses-mark-dot']) {
    const ids = [...list.querySelectorAll(badge)].flatMap(sidOf);
    if (ids.length > 0) return ids;
  }
  return [];
}

/** The groups behind the folded entry, each by itself. */
const unfolded = (id: string): string[] =>
  id === foldGroupId ? store.computed.session.foldGroupUnreadSess.map((one) => one.id) : [id];

let position = -1;

function nextOf(ids: readonly string[]): string | undefined {
  position = position + 1 < ids.length ? position + 1 : 0;
  return ids[position];
}

/** Opens the first that isn't open yet. */
function firstOf([first, second]: readonly string[]): string | undefined {
  return first === store.state.session.current && second ? second : first;
}

/**
 * Goes to the next conversation with unread messages: opens it, or only shows its row, as the user
 * prefers. Without any it goes to the first of the list.
 */
export async function goToNextUnread(): Promise<void> {
  const isWanted = choosePlace();
  const train = mainAction()?.msgTrain;
  if (mainState()?.msgTrain.convGroup.currClsId) {
    train?.setCurrConvClsId(null);
    await wait(REDRAW_MS);
  }
  const list = document.querySelector('.im-session-list');
  if (!list || !isWanted()) return;
  const opens = mainState()?.mainInfo.dbclkMsgNavOpenSes ?? false;
  let ids = unreadIn(list);
  if (opens) ids = ids.flatMap(unfolded);
  if (ids.length === 0 && train?.isFoldConvCurr('group')) {
    train.setFoldConvCurr(null);
    await wait(REDRAW_MS);
    if (isWanted()) bus()?.emit(im.goFristSeesion);
    return;
  }
  if (ids.length === 0) ids = [...list.querySelectorAll('[data-sid]')].slice(0, 1).flatMap(sidOf);
  const target = opens ? firstOf(ids) : nextOf(ids);
  if (!target) return;
  window.__zxDesktop__?.killNotify(target);
  if (!opens) bus()?.emit('scrollToSession', target, true);
  else if (target === foldAppId) void store.action.session.setCurrent(target);
  else void openOrCreateSession({ sessionId: target });
}

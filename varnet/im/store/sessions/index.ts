import { action } from 'mobx';
import { isResSuccess } from '../../../shared/answers/answer';
import { session as perWindow } from '../../../shared/page/storage';
import { foldAppId } from '../../../shared/records';
import { record } from '../../../shared/values/read';
import type { GroupActions } from '../groups';
import { isRealId } from '../ids';
import type { MessageActions } from '../messages';
import type { States } from '../states';
import { CURRENT_KEY, currentSession, NONE } from './current';
import { deletion } from './deletion';
import { drafts } from './drafts';
import { isLeftGroup } from './dropped';
import { findPushPosIdx } from './order';
import { sessionPeers } from './peers';
import type { SessionFields, SessionRecords } from './records';
import { refreshOnEvent } from './refresh';
import { removal } from './removal';
import type { ScrollToRow } from './scroll';
import { sessionSettings } from './settings';
import { siblingSwitch } from './siblings';
import { sessionSnapshot } from './snapshot';
import { listSync, NO_SESSION, type SessionQuery } from './sync';
import type { TrainLights } from './train-lights';
import { unreadMarks } from './unread';

/** The client gives up after this many tries in which somebody wrote while the server was asked. */
const MOST_TRIES = 3;

interface SessionParts {
  states: States;
  records: SessionRecords;
  lights: TrainLights;
  scrollToRow: ScrollToRow;
  groups: GroupActions;
  messages: MessageActions;
}

/** Everything that changes conversations, by the names that the screens call. */
export function sessionActions(parts: SessionParts) {
  const { states, records, lights, scrollToRow, groups, messages } = parts;
  const { session: state } = states;
  const { load, ...written } = drafts(states);
  const removing = removal(states, { written, groups, messages });
  const peers = sessionPeers(states, records);
  const marks = unreadMarks(states, records, lights);
  const snapshot = sessionSnapshot(states, openAgain);
  const current = currentSession(states, {
    records,
    marks,
    lights,
    written,
    groups,
    messages,
    snapshot,
    removing,
  });

  /** After a reload the page shows what it showed before, as soon as that is known here. */
  function openAgain(): void {
    const id = perWindow.get(CURRENT_KEY);
    const isKnown = isRealId(id) && state.sessionInfo.has(id);
    if (state.current === NONE && (isKnown || id === foldAppId)) void current.goTo(String(id));
  }

  const sync = listSync(states, {
    records,
    marks,
    removing,
    peers,
    snapshot,
    messages,
    check,
    onListed: openAgain,
  });

  /**
   * Asks whether the server still has a conversation. If something comes meanwhile, it may be older
   * than the removal, and the server is asked again.
   */
  async function check(query: SessionQuery): Promise<void> {
    const { sessionId: id } = query;
    for (let tries = 1; tries <= MOST_TRIES; tries += 1) {
      const before = removing.now(id);
      const isTold = sync.listening();
      const answer = await sync.getOnlySession(query);
      if (!isResSuccess(answer, NO_SESSION)) return;
      // A notice has come meanwhile, so the server has the conversation: it is asked again.
      if (isTold(id)) continue;
      const isGone = removing.removeElsewhere(id, before, isLeftGroup(record(answer.datas)));
      if (isGone) return;
      if (!removing.hasNews(id, before)) {
        // The conversation stays because the user is busy there, but the server has dropped its
        // pin.
        records.mergeSesInfo(id, { isTop: '0', topTime: '0' });
        return;
      }
    }
  }
  const listenForChanges = refreshOnEvent(check);

  const init = action('数据初始化', (): void => {
    state.sessionList = [];
    state.sessionInfo.clear();
    state.sesListUc = {};
    state.current = NONE;
    state.settingSwitch = false;
    marks.forgetReports();
    removing.forgetGone();
    void snapshot.restart();
    load();
    listenForChanges();
  });

  const { upsert, mergeSesInfo, toppedSession } = records;
  return {
    init,
    destroy: init,
    getIdxDbSesData: () => snapshot.restart(),
    delIdxDbSesData: () => snapshot.remove(),
    idxDbReady: () => snapshot.ready(),
    findPushPosIdx,
    /** Without a value the conversation goes. */
    update: ({ key, value }: { key: string; value?: SessionFields }): void =>
      value ? upsert(key, value) : removing.removeSesInfo(key),
    mergeSesInfo,
    toppedSession,
    ...written,
    ...removing,
    ...marks,
    ...current,
    ...siblingSwitch(current, scrollToRow),
    ...sync,
    ...deletion(states, { ...sync, current, removing, groups, check }),
    ...sessionSettings(states, sync),
  };
}

export type SessionActions = ReturnType<typeof sessionActions>;

/*
 * Builds the message actions of the store from smaller pieces that share `states`. The pieces are
 * made in the order in which they need one another: records and history go into the windows, the
 * windows into receiving, and these into the pulls and the sending. Their methods are then spread
 * into one object, where the later of two equal names would win. `init` empties the shared state
 * and starts the reading from the disk again; it also serves as `destroy`.
 */
import { action } from 'mobx';
import { Latest } from '../../../shared/answers/latest';
import { loginText } from '../../../shared/page';
import type { AppActions } from '../apps';
import type { SessionRecords } from '../sessions/records';
import type { States } from '../states';
import { messageChanges } from './changes';
import { transFile2Korrin } from './changes-drive';
import { messageEditing } from './changes-edit';
import { looking } from './changes-look';
import { changesOutbox } from './changes-outbox';
import { channelFilters } from './channels';
import { messageChoosing } from './choosing';
import { deletedMessages } from './deleted';
import { messageFolding } from './folding';
import { messageHistory } from './history';
import { messagePulls } from './pulls';
import { readReports } from './read-reports';
import { messageReaders } from './readers';
import { receiving } from './received';
import { messageRecords } from './records';
import { messageSending } from './sending';
import { outbox } from './sending-outbox';
import { inTurns } from './sending-turns';
import { messageSnapshot } from './snapshot';
import { strongNotices } from './strong-notices';
import { toldChanges } from './told-changes';
import { voiceTexts } from './voice-texts';
import { messageWindows } from './windows';

/** The parts of the store that the messages need. */
interface MessageParts {
  states: States;
  /** The conversations' records and their places in the list. */
  sessions: SessionRecords;
  app: AppActions;
}

/** Everything that changes messages, by the names that the screens call. */
export function messageActions({ states, sessions, app }: MessageParts) {
  const { message: state } = states;
  const records = messageRecords(states);
  const history = messageHistory(states);
  const windows = messageWindows(states, { records, history, sessions });
  const receive = receiving(states, windows);
  const snapshot = messageSnapshot(states);
  const deleted = deletedMessages(states);
  const unsent = outbox(states);
  const folding = messageFolding(states);
  /** Of one conversation, or of all. */
  const idxDbReady = async (id?: string): Promise<void> => {
    // An id narrows the wait to the snapshot of that conversation, while the unsent messages are
    // waited for in either case.
    await Promise.all([id ? snapshot.readyOf(id) : snapshot.ready(), unsent.ready()]);
  };
  const channels = channelFilters(states, { app, records });
  // One instance for pulls, sending and changes: what `noteChange` is told while a page is on its
  // way has to reach the pull that brings the page.
  const changes = toldChanges();
  const pulls = messagePulls(states, {
    app,
    channels,
    sessions,
    history,
    receive,
    changes,
    idxDbReady,
  });
  // Given as a function, so that the uid is read when it is needed and not fixed when the store is
  // built.
  const users = new Latest(() => loginText('uid'));
  // `stopSending` is taken out here so that it is not spread among the methods for the screens;
  // `init` calls it.
  const { stopSending, ...sending } = messageSending(states, {
    users,
    records,
    windows,
    history,
    sessions,
    pulls,
    changes,
  });

  const look = looking({ records, windows, pulls });
  const changing = { users, records, windows, changes, look, inTurn: inTurns(users) };
  const unsaved = changesOutbox(states, { look });

  const init = action('初始化', (): void => {
    state.searchId = null;
    const { delMsgIds, messageList, messageInfo, atInfo, multiMsgIds } = state;
    for (const map of [delMsgIds, messageList, messageInfo, atInfo, multiMsgIds]) map.clear();
    // This also makes the history forget which conversation it belonged to, since it is called
    // without one.
    history.clearHistoryMsgsList();
    channels.initAppSort();
    stopSending();
    // Nobody waits here for the disk; whoever needs the stored or unsent messages awaits
    // `idxDbReady`.
    void unsent.restart();
    void unsaved.restart();
    void snapshot.restart();
    // Has to follow the clearing of `delMsgIds`: ids already known for this user are merged at
    // once, and clearing them afterwards would show the deleted messages again.
    void deleted.readDelMsgIdsData();
    folding.initFoldData();
  });

  return {
    init,
    destroy: init,
    idxDbReady,
    ...deleted,
    ...records,
    ...history,
    ...windows,
    ...channels,
    ...pulls,
    receive,
    noteChange: changes.noteChange,
    onChange: changes.onChange,
    listening: changes.listening,
    ...sending,
    ...messageEditing(states, changing),
    ...messageChanges(states, changing),
    transFile2Korrin,
    ...readReports(),
    ...messageReaders(states, records),
    ...strongNotices(states, pulls),
    ...voiceTexts(states, records),
    ...folding,
    ...messageChoosing(states),
  };
}

export type MessageActions = ReturnType<typeof messageActions>;

import { reaction } from 'mobx';
import { loginText } from '../../shared/page';
import { onFirstUser } from '../first-user';
import { type AppActions, appActions } from './apps';
import { type ContactActions, contactActions } from './contacts/actions';
import { emojiActions } from './emo';
import { type CollectionActions, collectionActions } from './favourites';
import { type GroupActions, groupActions } from './groups';
import { groupRecords } from './groups/records';
import { type AdditionalActions, additionalActions } from './links';
import { type ConferenceActions, conferenceActions } from './meetings';
import { type MessageActions, messageActions } from './messages';
import { type RecordActions, recordActions } from './records';
import { type SessionActions, sessionActions } from './sessions';
import { sessionRecords } from './sessions/records';
import { listScroll } from './sessions/scroll';
import { trainLights } from './sessions/train-lights';
import { createStates, type States } from './states';
import { type SessionViews, sessionViews } from './views';

/** Conversations, messages, groups and apps of the logged-in user. */
export interface ImStore {
  state: States;
  action: {
    message: MessageActions;
    session: SessionActions;
    group: GroupActions;
    app: AppActions;
    emo: ReturnType<typeof emojiActions>;
    additional: AdditionalActions;
    contact: ContactActions;
    record: RecordActions;
    collection: CollectionActions;
    conference: ConferenceActions;
  };
  computed: { session: SessionViews };
}

/**
 * Creates the actions in the order in which they need one another: the records first, since
 * everything else changes them.
 */
function assemble(): ImStore {
  const states = createStates();
  const lights = trainLights(states);
  const scrollToRow = listScroll();
  const sessions = sessionRecords(states, { scrollToRow, onMarks: lights.checkSoon });
  const app = appActions(states, sessions);
  const messages = messageActions({ states, sessions, app });
  const groups = groupActions({
    states,
    records: groupRecords(states),
    sessions,
    messages,
    refreshList: () => session.getSessionList(),
  });
  const session = sessionActions({
    states,
    records: sessions,
    lights,
    scrollToRow,
    groups,
    messages,
  });
  return {
    state: states,
    action: {
      // They start in this order.
      message: messages,
      app,
      group: groups,
      session,
      emo: emojiActions(states),
      additional: additionalActions(states),
      contact: contactActions(states),
      record: recordActions(states),
      collection: collectionActions(states, groups),
      conference: conferenceActions(states),
    },
    computed: { session: sessionViews(states) },
  };
}

/** The page's one store; a bundle that loads again finds it. */
export const store: ImStore = (() => {
  if (globalThis.__zxImStore__) return globalThis.__zxImStore__;
  const built = assemble();
  const start = (): void => Object.values(built.action).forEach(({ init }) => void init());
  onFirstUser(() => {
    globalThis.__zxImStore__ = built;
    // Nothing of one user is left when the next one logs in, with or without a new page.
    reaction(() => loginText('uid'), start, { fireImmediately: true });
  });
  return built;
})();

import { reaction } from 'mobx';
import { loginText } from '../../shared/page';
import { type SessionViews, sessionViews } from '../session-list/views';
import { emojiActions } from './emo';
import { groupRecords } from './groups/records';
import { type MessageActions, messageActions } from './messages';
import { type SessionActions, sessionActions } from './sessions';
import { sessionRecords } from './sessions/records';
import { trainLights } from './sessions/train-lights';
import { createStates, type States } from './states';

/** Conversations, messages, groups and apps of the logged-in user. */
export interface ImStore {
  state: States;
  action: {
    message: MessageActions;
    session: SessionActions;
    group: ReturnType<typeof groupRecords>;
    emo: ReturnType<typeof emojiActions>;
  };
  computed: { session: SessionViews };
}

function assemble(): ImStore {
  const states = createStates();
  const lights = trainLights(states);
  const records = sessionRecords(states, lights.checkSoon);
  const groups = groupRecords(states);
  const messages = messageActions({ states, sessions: records });
  return {
    state: states,
    action: {
      message: messages,
      session: sessionActions({ states, records, lights, groups, messages }),
      group: groups,
      emo: emojiActions(),
    },
    computed: { session: sessionViews(states) },
  };
}

/** The page's one store; a bundle that loads again finds it. */
export const store: ImStore = (() => {
  if (globalThis.__zxImStore__) return globalThis.__zxImStore__;
  const built = assemble();
  globalThis.__zxImStore__ = built;
  // Nothing of one user is left when the next one logs in, with or without a new page.
  reaction(() => loginText('uid'), built.action.session.init, { fireImmediately: true });
  return built;
})();

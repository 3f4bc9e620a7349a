/*
 * Builds a new set of state objects on each call, so parts that should see the same conversations
 * must be handed one result instead of calling the factory again.
 */
import { AppState } from './apps/state';
import { ContactState } from './contacts/state';
import { EmoState } from './emo/state';
import { CollectionState } from './favourites/state';
import { GroupState } from './groups/state';
import { AdditionalState } from './links/state';
import { ConferenceState } from './meetings';
import { MessageState } from './messages/state';
import { RecordState } from './records/state';
import { SessionState } from './sessions/state';

/** Everything that the messaging module knows of the user's conversations. Only the actions change it. */
export const createStates = () => ({
  message: new MessageState(),
  session: new SessionState(),
  group: new GroupState(),
  app: new AppState(),
  emo: new EmoState(),
  additional: new AdditionalState(),
  contact: new ContactState(),
  record: new RecordState(),
  collection: new CollectionState(),
  conference: new ConferenceState(),
});

/**
 * Inferred from the factory, so a state added there appears here too; functions such as `listSync`
 * pick their keys from it, and renaming one breaks them at compile time.
 */
export type States = ReturnType<typeof createStates>;

import { store } from '../../store';

/** What messages can do once its parts are there. */
interface MessageDoors {
  /** Answers strong notices. */
  responseCalls?(answer: { callIds: string[]; status: number }): void;
  /** Folds a group of similar messages, or opens it. */
  foldedMessageByGid?(gid: string, isFolded?: boolean): void;
}

export const messageDoors: MessageDoors & typeof store.action.message = store.action.message;

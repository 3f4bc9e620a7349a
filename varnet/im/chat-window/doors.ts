import { store } from '../store';

/** What the messages of apps offer once their channels are there. */
interface ChatDoors {
  /** Chooses the first filter of an app's channels. */
  switchAppDefault?(id: string): void;
}

export const chatDoors: ChatDoors & typeof store.action.message = store.action.message;

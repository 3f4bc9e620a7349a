import type { MessageBody } from '../../shared/types';

/** Somebody who can be chosen. */
export interface Candidate {
  key: string;
  name: string;
  /** The address, and the id of the file. */
  avatar: string;
  avatarId: string;
  checked: boolean;
  isSelected: boolean;
  isChangeChecked: boolean;
  small?: { text: string; className: string };
}

interface PickerDoors {
  /** Chooses a new owner, and hands over the group. */
  setGroupMain?(options: {
    id: string;
    mainUid: string;
    members: readonly Candidate[];
    /** Is told what the server said. */
    callback?(answer: unknown): void;
  }): void;
  forwardMessage?(options: { messages: readonly MessageBody[] }): void;
}

/** The dialogs in which people and conversations are chosen. Nothing leads to one that isn't there. */
export const pickers: PickerDoors = {};

import type { Participant } from '../../store/meetings';

/** The user's answer to the popup of an incoming call; "close" if something else has closed it. */
export type InvitationAnswer = 'answer' | 'refuse' | 'close';

/** A person who can be chosen. One who is `checked` takes part already, and can't be removed. */
export interface Candidate extends Participant {
  checked?: boolean;
  isDel?: boolean;
  /** The organisations of a group's member. A robot has none. */
  corp_list?: unknown;
}

export interface ParticipantQuestion {
  /** Whether the people are chosen for a new meeting. */
  isCreate?: boolean;
  /** The people to choose from. */
  users?: readonly Candidate[];
  title?: string;
}

/** The dialogs of a meeting. Each settles once, and never rejects. */
export interface MeetingScreens {
  /**
   * The meeting's window: joins the room, and settles when the meeting was left and the window has
   * gone.
   */
  ConferenceMain(): Promise<unknown>;
  ConferenceReceive(): Promise<InvitationAnswer>;
  /** Answers null if it was closed without a choice. */
  ChooseConferenceUsers(question: ParticipantQuestion): Promise<readonly Participant[] | null>;
}

let screens: MeetingScreens | undefined;

/** Sets the dialogs. They aren't imported here, since they import the control. */
export const setScreens = (given: MeetingScreens): void => {
  screens = given;
};

export function meetingScreens(): MeetingScreens {
  if (!screens) throw new Error('The meetings have no screens yet');
  return screens;
}

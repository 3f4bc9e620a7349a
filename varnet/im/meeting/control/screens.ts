import type { Participant } from '../../store/meetings';

/** How the user answered the popup of an incoming call; "close" when something else closed it. */
export type InvitationAnswer = 'answer' | 'refuse' | 'close';

/** Somebody who can be chosen. Who is `checked` is chosen already and stays so. */
export interface Candidate extends Participant {
  checked?: boolean;
  isDel?: boolean;
  /** The organisations of a group's member. A robot has none. */
  corp_list?: unknown;
  /** "0" for somebody from outside. */
  is_one_company?: string;
  /** "1" for a contact of the user's. */
  is_external_user?: string;
}

export interface ParticipantQuestion {
  /** For a new meeting, not for one that runs. */
  isCreate?: boolean;
  /** Whom to offer. */
  users?: readonly Candidate[];
  title?: string;
}

/** The dialogs of a meeting. Each answers once, and never rejects. */
export interface MeetingScreens {
  /** The meeting's window: joins the room, and answers when it has left it and is gone. */
  ConferenceMain(takesKeys?: boolean): Promise<unknown>;
  ConferenceReceive(): Promise<InvitationAnswer>;
  /** Answers nothing when it was closed without a choice. */
  ChooseConferenceUsers(question: ParticipantQuestion): Promise<readonly Participant[] | null>;
}

let screens: MeetingScreens | undefined;

/** The screens use the control, so they are handed to it and not imported. */
export const setScreens = (given: MeetingScreens): void => {
  screens = given;
};

export function meetingScreens(): MeetingScreens {
  if (!screens) throw new Error('The meetings have no screens yet');
  return screens;
}

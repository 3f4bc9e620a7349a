/*
 * Gathers the three screens of a meeting into the one object that `MeetingScreens` describes.
 */
import type { MeetingScreens } from '../control/screens';
import { ChooseConferenceUsers } from './choose-users';
import { ConferenceMain } from './main';
import { ConferenceReceive } from './receive';

export const screens: MeetingScreens = {
  ConferenceMain,
  ConferenceReceive,
  ChooseConferenceUsers,
};

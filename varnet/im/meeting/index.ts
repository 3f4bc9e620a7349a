/*
 * Loads the media client for its side effect, gives control its screens and re-exports the meeting
 * calls.
 */
import './media';
import { setScreens } from './control';
import { screens } from './window';

export { initConference, leaveMeeting, onJoinConferenve, uninitConference } from './control';

setScreens(screens);

import './media';
import { text } from '../../shared/read';
import { cardDoors } from '../message-view/app-card/doors';
import { onJoinConferenve, setScreens } from './control';
import { screens } from './window';

export { initConference, leaveMeeting, uninitConference } from './control';

setScreens(screens);
cardDoors.onJoinConferenve = ({ room_id }) => void onJoinConferenve({ room_id: text(room_id) });

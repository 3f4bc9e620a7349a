export { AudioPlayer } from './audio-player';
export { voicePlayers } from './players';

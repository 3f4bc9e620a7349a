import zxFuns from '../../shared/host/zx-funs';
import { asset } from '../../shared/page/public-path';
import { AudioPlayer, voicePlayers } from '../message-view/voice';

const KEY = 'messageReach';

let player: AudioPlayer | undefined;

function tone(): AudioPlayer {
  // A page that nobody has clicked in yet may not make a sound: that is no error.
  player ??= new AudioPlayer({ src: asset('audio/msg.mp3') });
  voicePlayers.add(KEY, player);
  return player;
}

/** Says aloud that a message has come, unless the user wants it quiet or listens to a voice. */
export function playMsgPromptTone(): void {
  if (zxFuns.getNotifySilent() || voicePlayers.isPlaying()) return;
  const sound = tone();
  sound.setTime(0);
  sound.play();
}

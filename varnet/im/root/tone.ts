import { asset } from '../../shared/public-path';
import zxFuns from '../../shared/zx-funs';

const SOUND = asset('audio/msg.mp3');

let player: HTMLAudioElement | undefined;

/** Says aloud that a message has come, unless the user wants it quiet. */
export function playMsgPromptTone(): void {
  if (zxFuns.getNotifySilent()) return;
  player ??= new Audio(SOUND);
  player.currentTime = 0;
  // A page that nobody has clicked in yet may not make a sound.
  player.play().catch(() => undefined);
}

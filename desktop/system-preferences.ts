/*
 * Keeps a permission status for each device in memory. All start as granted, so a request changes
 * something only once an entry of media has been set to not-determined; later reads then see the
 * stored result.
 */
import { Emitter } from './emitter';
import type { Like } from './like';

type Device = 'microphone' | 'camera' | 'screen';
type Status = ReturnType<Electron.SystemPreferences['getMediaAccessStatus']>;
/** The system's permissions for devices; a request turns an undecided one into `answer`. */
class SystemPreferences
  extends Emitter
  implements Like<SystemPreferences, Electron.SystemPreferences>
{
  readonly media: Record<Device, Status> = {
    microphone: 'granted',
    camera: 'granted',
    screen: 'granted',
  };
  answer = true;

  getMediaAccessStatus(device: Device): Status {
    return this.media[device];
  }

  async askForMediaAccess(device: 'microphone' | 'camera'): Promise<boolean> {
    // A denied device stays denied, even while answer is true.
    if (this.media[device] === 'not-determined') {
      this.media[device] = this.answer ? 'granted' : 'denied';
    }
    return this.media[device] === 'granted';
  }
}

export const systemPreferences = new SystemPreferences();

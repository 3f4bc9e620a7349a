import { createHash } from 'node:crypto';
import { perUser } from './per-user';

interface Stored {
  value: string;
  md5: string;
}

export const stored = (value: string): Stored => ({
  value,
  md5: createHash('md5').update(value).digest('hex'),
});

/** Settings that follow the user from device to device. */
export const configOf = perUser(
  () =>
    new Map<string, Stored>(
      ['atmeSwitch', 'folSwitch', 'dealLaterSwitch', 'colSwitch', 'emojiReactionSwitch'].map(
        (name) => [`msgTrain_${name}`, stored('1')],
      ),
    ),
  'config',
);

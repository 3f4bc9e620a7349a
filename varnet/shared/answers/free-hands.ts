import { fromHere } from './here';
import type { StillCounts } from './latest';

let letters = 0;
const count = ({ data }: InputEvent): void => {
  if (data) letters += 1;
};
document.addEventListener('beforeinput', count, true);

/**
 * For late dialogs, and whatever else takes the keys: answers later whether the user is still where he is now
 * and hasn't begun to write there.
 */
export function handsFree(): StillCounts {
  const isStillHere = fromHere();
  const before = letters;
  return () => isStillHere() && letters === before;
}

let presses = 0;
const countPress = (): void => {
  presses += 1;
};
for (const press of ['keydown', 'pointerdown']) document.addEventListener(press, countPress, true);

/** For what opens by itself: answers later whether the user has done nothing at all since. */
export function idleHands(): StillCounts {
  const isFree = handsFree();
  const before = presses;
  return () => isFree() && presses === before;
}

import type { Hands } from './hands';
import type { Others, Place, Step } from './others';

/** As long as somebody waits for what he has just done elsewhere. */
const SEEN_WITHIN = { timeout: 4000 };

interface Crossing {
  here: Hands;
  there: Hands;
  others: Others;
  place: Place;
}

/** What the user does at both devices at once, and with others, so that news crosses answers. */
export function crossings({ here, there, others, place }: Crossing): readonly Step[] {
  const corrected = async (): Promise<void> => {
    await Promise.all([here.open(place), there.open(place)]);
    await here.device.type(2);
    await here.device.page.keyboard.press('Enter');
    const stroke = await here.device.lastStroke();
    const message = there.device.messages.filter({ hasText: stroke });
    await message.waitFor(SEEN_WITHIN);
    await there.mark(message);
    await here.correct();
    await message.filter({ hasText: '已标记' }).waitFor(SEEN_WITHIN);
    await there.mark(message);
  };
  const readAndWritten = async (): Promise<void> => {
    await others.writeTo(place);
    await here.open(place);
    await others.writeTo(place);
  };
  const removedAndWritten = async (): Promise<void> => {
    await there.open(place);
    await Promise.all([here.remove(place), there.write(place)]);
    await others.writeTo(place);
  };
  return [
    [1, 'marks here what he corrects there', corrected],
    [1, 'reads while somebody writes', readAndWritten],
    [1, 'removes here where he writes there', removedAndWritten],
  ];
}

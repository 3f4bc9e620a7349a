// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { ReadingPlace } from './place';

test('the zoom moves the list, and leaves nobody behind who was at its end', () => {
  const box = document.createElement('div');
  let [height, range, top] = [400, 600, 0];
  Object.defineProperties(box, {
    clientHeight: { get: () => height },
    scrollHeight: { get: () => range + height },
    scrollTop: { get: () => top, set: (to) => (top = Math.min(to, range)) },
  });
  const place = new ReadingPlace();
  place.setBox(box);
  place.toEnd();
  place.look(true);
  // The zoom takes `top` from 600 to 400, far from the new end at 900. `look` sees the smaller
  // `top` but also another `clientHeight`, so the user still follows. The later step to 300 comes
  // at an unchanged size and ends that.
  [height, range, top] = [200, 900, 400];
  place.look(true);
  expect(place.follows()).toBe(true);
  // This movement is the user's.
  top = 300;
  place.look(true);
  expect(place.follows()).toBe(false);
});

test('a user who has just scrolled up isn’t taken back by messages that come at the same moment', () => {
  const box = document.createElement('div');
  let height = 1000;
  let top = 0;
  Object.defineProperties(box, {
    clientHeight: { get: () => 400 },
    scrollHeight: { get: () => height },
    scrollTop: { get: () => top, set: (to) => (top = Math.min(to, height - 400)) },
  });
  const place = new ReadingPlace();
  place.setBox(box);
  const receive = () => {
    const held = place.hold();
    height += 100;
    place.keep(held);
  };
  place.toEnd();
  receive();
  expect(place.distanceToEnd).toBe(0);

  // The browser hasn't told of this movement yet.
  box.scrollTop = 300;
  // `hold` asks `follows`, which finds 300 below the remembered 699 and stops following before the
  // list grows. `keep` then has no reason to move it.
  receive();
  expect(top).toBe(300);
});

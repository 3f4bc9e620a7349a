// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { ReadingPlace } from './place';

test('who has just left the end isn’t fetched back by what comes in the same moment', () => {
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
  receive();
  expect(top).toBe(300);
});

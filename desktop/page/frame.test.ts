// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { limitPrints } from './frame';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a page prints once while it loads, and then once for each click, however late', () => {
  // Only `performance` is faked, so advancing the timers moves its clock.
  vi.useFakeTimers({ toFake: ['performance'] });
  const shown = vi.fn();
  let isActive = false;
  // The getter sits on the prototype of a global class, as in a browser, and follows the variable
  // above.
  class UserActivation {
    get isActive() {
      return isActive;
    }
  }
  vi.stubGlobal('UserActivation', UserActivation);
  vi.stubGlobal('print', shown);
  // Must come before `limitPrints`, since `input` takes the first listener that was added from
  // this spy.
  const listen = vi.spyOn(window, 'addEventListener');
  Object.defineProperty(location, 'ancestorOrigins', { value: [] });
  Object.defineProperty(navigator, 'userActivation', { value: new UserActivation() });

  limitPrints();
  for (let time = 0; time < 5; time += 1) print();
  expect(shown).toHaveBeenCalledTimes(1);

  isActive = true;
  vi.advanceTimersByTime(6000);
  for (let time = 0; time < 5; time += 1) print();
  expect(shown).toHaveBeenCalledTimes(2);
  vi.advanceTimersByTime(6000);
  print();
  expect(shown).toHaveBeenCalledTimes(3);

  // No script can make the events that count.
  const input = () => {
    vi.advanceTimersByTime(1);
    const [, hear] = listen.mock.calls[0] ?? [];
    // Calls the listener directly, because an event dispatched by a script has `isTrusted` false.
    if (typeof hear === 'function') hear({ isTrusted: true } as Event);
  };
  input();
  isActive = false;
  // The activation is long over, yet the input heard while it lasted still earns one print.
  vi.advanceTimersByTime(60_000);
  for (let time = 0; time < 5; time += 1) print();
  expect(shown).toHaveBeenCalledTimes(4);
  // Esc
  input();
  // This input came without activation, so it earns none.
  print();
  expect(shown).toHaveBeenCalledTimes(4);
});

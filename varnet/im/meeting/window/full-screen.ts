/*
 * Finds the spelling of the full screen functions that the browser knows, and tells a component
 * whether its element fills the screen. Entering and leaving don't set that state themselves: it
 * is read from the document at each change, so leaving by Esc counts too.
 */
import { type RefObject, useEffect, useState } from 'react';

/** What browsers call the parts of their full screen. */
const NAMES = {
  change: [
    'onfullscreenchange',
    'onwebkitfullscreenchange',
    'onmozfullscreenchange',
    'onmsfullscreenchange',
  ],
  request: [
    'requestFullscreen',
    'webkitRequestFullscreen',
    'mozRequestFullScreen',
    'msRequestFullscreen',
  ],
  exit: ['exitFullscreen', 'webkitExitFullscreen', 'mozCancelFullScreen', 'msExitFullscreen'],
  element: [
    'fullscreenElement',
    'webkitFullscreenElement',
    'mozFullScreenElement',
    'msFullscreenElement',
  ],
};

const firstIn = (place: object, names: string[]) => names.find((name) => name in place);

async function call(place: object, name: string): Promise<void> {
  // Called with its owner as `this`, which browser methods need. Being async, it turns a throw
  // into a rejection that `attempt` can swallow.
  const run: unknown = Reflect.get(place, name);
  if (typeof run === 'function') await run.call(place);
}

interface FullScreen {
  isFull: boolean;
  enter(): void;
  exit(): void;
}

/** The full screen of an element; nothing where the browser has none. */
export function useFullScreen(box: RefObject<HTMLElement | null>): FullScreen | undefined {
  const [isFull, setFull] = useState(false);
  // Found as a handler property, but listened to without "on": `onfullscreenchange` gives
  // `fullscreenchange`.
  const change = firstIn(document, NAMES.change)?.slice('on'.length);
  const request = firstIn(document.documentElement, NAMES.request);
  const exit = firstIn(document, NAMES.exit);
  const element = firstIn(document, NAMES.element);

  useEffect(() => {
    if (!change || !element) return;
    // Another element in full screen doesn't count as this one.
    const look = () =>
      setFull(box.current !== null && Reflect.get(document, element) === box.current);
    document.addEventListener(change, look);
    return () => document.removeEventListener(change, look);
  }, [box, change, element]);

  // Stands after the hooks, which must run in every render.
  if (!change || !request || !exit || !element) return undefined;
  // The browser may refuse, and then nothing changes.
  const attempt = (place: object | null, name: string) =>
    void (place && call(place, name).catch(() => {}));
  return {
    isFull,
    enter: () => attempt(box.current, request),
    exit: () => attempt(document, exit),
  };
}

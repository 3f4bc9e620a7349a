import { type RefObject, useEffect, useState } from 'react';

/** The browsers' names for the parts of the full-screen interface. */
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
  const run: unknown = Reflect.get(place, name);
  if (typeof run === 'function') await run.call(place);
}

interface FullScreen {
  isFull: boolean;
  enter(): void;
  exit(): void;
}

/** Shows an element in full screen; undefined if the browser can't. */
export function useFullScreen(box: RefObject<HTMLElement | null>): FullScreen | undefined {
  const [isFull, setFull] = useState(false);
  const change = firstIn(document, NAMES.change)?.slice('on'.length);
  const request = firstIn(document.documentElement, NAMES.request);
  const exit = firstIn(document, NAMES.exit);
  const element = firstIn(document, NAMES.element);

  useEffect(() => {
    if (!change || !element) return;
    const look = () =>
      setFull(box.current !== null && Reflect.get(document, element) === box.current);
    document.addEventListener(change, look);
    return () => document.removeEventListener(change, look);
  }, [box, change, element]);

  if (!change || !request || !exit || !element) return undefined;
  // Calls a function of the browser, and ignores its refusal.
  const attempt = (place: object | null, name: string) =>
    void (place && call(place, name).catch(() => {}));
  return {
    isFull,
    enter: () => attempt(box.current, request),
    exit: () => attempt(document, exit),
  };
}

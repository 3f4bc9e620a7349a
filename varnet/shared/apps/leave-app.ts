import { isBusy } from './sdk-iframe/app-keys';

declare global {
  interface Window {
    /** Whether the engine asks the user something for the page or an app in it. A browser doesn't tell. */
    isEngineAsking?(): boolean;
  }
}

/** An app that says nothing for so long when it has to go is ended. */
const SILENCE_MS = 5000;
/** An app whose user agrees goes within this time after his answer. */
const GOING_MS = 1000;
const LOOK_MS = 100;

/** Whoever stayed with an app wants something else now. Other scripts of the page have a copy of this module. */
const NEW_WISH = 'new-wish';
/** Tells an app's container to start it again. */
export const COME_BACK = 'come-back';

/** Whether the frame shows the empty page, which is ours. */
function isEmpty({ contentWindow }: HTMLIFrameElement): boolean {
  try {
    return contentWindow?.location.href === 'about:blank';
  } catch {
    return false;
  }
}

/**
 * Asks the app in a container to go, as a browser does before it closes a tab, and goes on once it has gone. If there is
 * something unsaved in it, the engine asks the user, who may stay with it.
 */
export function leaveApp(container: Element | null, goOn: () => void, onStay?: () => void): void {
  const app = container?.querySelector('iframe');
  if (!app) {
    goOn();
    return;
  }
  app.dispatchEvent(new Event(NEW_WISH));
  const wish = new AbortController();
  const { signal } = wish;
  const end = () => {
    wish.abort();
    goOn();
  };
  app.addEventListener(NEW_WISH, () => wish.abort(), { signal });
  app.addEventListener('load', () => isEmpty(app) && end(), { signal });
  // The question takes the keys from the whole page, and has all the time it needs. No event tells of it here when the app
  // had them. In a browser, a user who turns to another program looks the same.
  const isAsking = () => window.isEngineAsking?.() ?? !document.hasFocus();
  let silence = 0;
  let isAsked = false;
  const look = setInterval(() => {
    silence += LOOK_MS;
    if (isAsking()) {
      isAsked = true;
      silence = 0;
    } else if (!isAsked) {
      if (silence >= SILENCE_MS) end();
    } else if (silence >= GOING_MS) {
      clearInterval(look);
      onStay?.();
    }
  }, LOOK_MS);
  signal.addEventListener('abort', () => clearInterval(look));
  // Whoever stays goes on typing in it.
  if (!isBusy(app)) app.focus({ preventScroll: true });
  // The frame's own address stays that of the app, for the case that the user stays.
  app.contentWindow?.location.replace('about:blank');
}

/** Asks all open apps to go, one after the other, and goes on without them. If the user stays with one, all are there. */
export function leaveApps(goOn: () => void): void {
  const left = [...document.querySelectorAll('.sdk-app')];
  const gone: Element[] = [];
  const askNext = () => {
    const app = left.shift();
    if (!app) {
      goOn();
      return;
    }
    const follow = () => {
      gone.push(app);
      askNext();
    };
    leaveApp(app, follow, () => {
      for (const one of gone.splice(0)) one.dispatchEvent(new Event(COME_BACK));
    });
  };
  askNext();
}

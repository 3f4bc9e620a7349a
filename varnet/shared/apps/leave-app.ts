/** An app that says nothing for so long when it has to go is ended. */
const SILENCE_MS = 5000;
const LOOK_MS = 100;

/** The last wish for each app: whoever stayed with it wants something else now. */
const wishes = new WeakMap<HTMLIFrameElement, AbortController>();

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
export function leaveApp(container: Element | null, goOn: () => void): void {
  const app = container?.querySelector('iframe');
  if (!app) {
    goOn();
    return;
  }
  wishes.get(app)?.abort();
  const wish = new AbortController();
  wishes.set(app, wish);
  const { signal } = wish;
  const end = () => {
    wish.abort();
    goOn();
  };
  app.addEventListener('load', () => isEmpty(app) && end(), { signal });
  // The question takes the keys from the whole page, and has all the time it needs. No event tells of it here when the app
  // had them.
  let silence = 0;
  const look = setInterval(() => {
    silence += LOOK_MS;
    if (!document.hasFocus()) clearInterval(look);
    else if (silence >= SILENCE_MS) end();
  }, LOOK_MS);
  signal.addEventListener('abort', () => clearInterval(look));
  // The frame's own address stays that of the app, for the case that the user stays.
  app.contentWindow?.location.replace('about:blank');
}

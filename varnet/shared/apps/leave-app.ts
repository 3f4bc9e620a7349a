/** An app that says nothing for so long when it has to go is ended. */
const SILENCE_MS = 5000;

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
  const waiting = new AbortController();
  const { signal } = waiting;
  const end = () => {
    clearTimeout(silence);
    waiting.abort();
    goOn();
  };
  const silence = setTimeout(end, SILENCE_MS);
  app.addEventListener('load', () => isEmpty(app) && end(), { signal });
  // The question takes the keys from the whole page, and has all the time it needs.
  const onBlur = () => !document.hasFocus() && clearTimeout(silence);
  window.addEventListener('blur', onBlur, { signal });
  // The frame's own address stays that of the app, for the case that the user stays.
  app.contentWindow?.location.replace('about:blank');
}

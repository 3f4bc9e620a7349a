/**
 * Runs in every frame before its own code, from its source text, in the frame's own world: hands prints to the script that
 * watches the frame, whichever way the page asks for them.
 */
export function handOverPrints(printChannel: string): void {
  const { dispatchEvent } = window;
  const { execCommand } = Document.prototype;
  const { apply } = Reflect;
  const printIn = (view: Window | null) => {
    if (view) apply(dispatchEvent, view, [new Event(printChannel)]);
  };
  window.print = () => printIn(window);
  Document.prototype.execCommand = function (command: string, ...options): boolean {
    const name = String(command);
    if (name.toLowerCase() !== 'print') return apply(execCommand, this, [name, ...options]);
    printIn(this.defaultView);
    return true;
  };
}

/**
 * Runs in every frame before its own code, from its source text, in a world where the frame's scripts can't reach it. An
 * app prints once as it likes, since reports do so while they load. Each further time needs a click, or nobody would get
 * out of the dialogs. The outermost frame of an app counts for all that it can see, and the host for the others. `secret`
 * names the events between these scripts. `hasPrinted` is there if the frame has had its print with an earlier page.
 */
export function watchPrints(
  tell: (...news: ['print'] | ['may-print', boolean]) => void,
  printChannel: string,
  secret: string,
): void {
  /** For so long, the engine knows of a click in frames of others. */
  const CLICK_COUNTS_MS = 5000;
  const CLICKED = `${secret}-clicked`;
  const MAY_PRINT = `${secret}-may-print`;

  let outermost: Window = window;
  while (outermost.frameElement) outermost = outermost.parent;
  const { protocol, ancestorOrigins } = outermost.location;
  const isOurs = protocol === 'file:';
  const isApp = [...ancestorOrigins].every((origin) => origin.startsWith('file:'));

  let isFree = isApp;
  let isClicked = false;
  let printedAt = Number.NEGATIVE_INFINITY;

  function mayPrint(): boolean {
    if (isOurs) return true;
    isFree &&= !Reflect.has(window, 'hasPrinted');
    const isLate = performance.now() - printedAt < CLICK_COUNTS_MS;
    if (!isFree && !isClicked && (isLate || !navigator.userActivation.isActive)) return false;
    isFree = false;
    isClicked = false;
    printedAt = performance.now();
    tell('may-print', false);
    return true;
  }

  if (outermost === window) {
    window.addEventListener(MAY_PRINT, (event) => mayPrint() || event.preventDefault());
    window.addEventListener(CLICKED, () => {
      // The next page may print as well: the click has led to it.
      if (!isClicked) tell('may-print', true);
      isClicked = true;
    });
  }
  for (const type of ['pointerdown', 'keydown']) {
    const note = (event: Event) => {
      // With Esc, users leave the dialogs.
      const isMeant =
        event.isTrusted && !(event instanceof KeyboardEvent && event.key === 'Escape');
      if (isMeant) outermost.dispatchEvent(new Event(CLICKED));
    };
    window.addEventListener(type, note, true);
  }
  window.addEventListener(printChannel, () => {
    if (outermost.dispatchEvent(new Event(MAY_PRINT, { cancelable: true }))) print();
    else if (!isApp) tell('print');
  });
}

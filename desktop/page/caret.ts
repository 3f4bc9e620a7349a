/**
 * Runs in every frame before its own code, from its source text, in the frame's own world: no frame may take the keys
 * by itself, and the field of one that is hidden loses the caret. When the user gives a frame the keys, they go where its
 * page has last wanted them.
 */
export function keepCaret(): void {
  if (window === window.top) return;
  /** The window hears so long after the field that the frame is hidden. */
  const HIDING_MS = 1000;
  const { focus } = HTMLElement.prototype;
  const { apply } = Reflect;
  let wanted: unknown;
  let left: EventTarget | null = null;
  let leftAt = 0;

  HTMLElement.prototype.focus = function (...options) {
    apply(focus, this, options);
    if (!document.hasFocus()) wanted = this;
  };
  window.addEventListener(
    'focusout',
    ({ target }) => {
      left = target;
      leftAt = performance.now();
    },
    true,
  );
  window.addEventListener('blur', () => {
    const { activeElement, body } = document;
    if (activeElement !== body) wanted = activeElement;
    else wanted = performance.now() - leftAt < HIDING_MS ? left : body;
  });
  window.addEventListener('focus', () => {
    const field = wanted ?? document.querySelector('[autofocus]');
    if (document.activeElement !== document.body || !(field instanceof HTMLElement)) return;
    apply(focus, field, [{ preventScroll: true }]);
  });
}

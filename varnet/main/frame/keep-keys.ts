import { isShown } from '../../shared/widgets/in-view';

const isAppFrame = (element: Element | null): element is HTMLElement =>
  element instanceof HTMLElement && ['iframe', 'webview'].includes(element.localName);

/**
 * An app out of sight may not take the keys: whoever goes on typing would write to it. The engine stops most
 * of them, but none that the user has just clicked in or that shares our origin. Answers how to stop.
 */
export function keepKeys(): () => void {
  let field: HTMLElement | undefined;
  const remember = ({ target }: FocusEvent): void => {
    if (target instanceof HTMLElement && !isAppFrame(target)) field = target;
  };
  // The window loses the focus to a frame in it as it does to another program.
  const onBlur = (): void => {
    setTimeout(() => {
      const { activeElement: app } = document;
      if (!isAppFrame(app) || isShown(app)) return;
      app.blur();
      field?.focus({ preventScroll: true });
    });
  };
  document.addEventListener('focusin', remember);
  window.addEventListener('blur', onBlur);
  return () => {
    document.removeEventListener('focusin', remember);
    window.removeEventListener('blur', onBlur);
  };
}

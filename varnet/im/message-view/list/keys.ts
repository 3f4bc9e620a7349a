import { takesText } from 'component-kit/front';

const COMPOSER = '.msg-rich-text-inner';

/** Clicks on these don't count: editing a message or reacting to it leads back to the composer. */
const CONTROLS = 'button, a, [role=button]';

/** A line of the last page stays in view. */
const LINE = 40;
const PAGES: Readonly<Record<string, number>> = { PageUp: -1, PageDown: 1 };

const selectsAll = ({ key, ctrlKey, metaKey, shiftKey, altKey }: KeyboardEvent): boolean =>
  key.toLowerCase() === 'a' && (ctrlKey || metaKey) && !shiftKey && !altKey;

/**
 * Lets PageUp, PageDown and "select all" work on the messages after a click among them, though the
 * composer keeps the focus, until the user types. Calls `turned` for each page. Answers how to
 * stop.
 */
export function followKeys(list: HTMLElement, turned: (event: KeyboardEvent) => void): () => void {
  let isMeant = false;

  function onKeyDown(event: KeyboardEvent): void {
    const { key, target } = event;
    if (!(target instanceof Element)) return;
    const isInComposer = target.matches(COMPOSER);
    const isHere = list.contains(target) && !takesText(target);
    const page = PAGES[key];
    if (!isHere && !(isMeant && isInComposer)) return;
    if (selectsAll(event)) {
      getSelection()?.selectAllChildren(list);
    } else if (page && isInComposer) {
      list.scrollBy({ top: page * (list.clientHeight - LINE) });
      turned(event);
    } else return;
    event.preventDefault();
    event.stopPropagation();
  }

  const stop = new AbortController();
  const options = { capture: true, signal: stop.signal };
  const onPress = ({ target }: Event): void => {
    isMeant = target instanceof Element && list.contains(target) && !target.closest(CONTROLS);
  };
  const onType = (): void => {
    isMeant = false;
  };
  document.addEventListener('pointerdown', onPress, options);
  document.addEventListener('beforeinput', onType, options);
  document.addEventListener('keydown', onKeyDown, options);
  return () => stop.abort();
}

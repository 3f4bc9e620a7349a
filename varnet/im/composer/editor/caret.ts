import { isText } from './nodes';

/** A place in the editing area, told without its nodes: the child, and where in its text. */
export type Place = readonly [child: number, offset: number | null];

const sizeOf = (node: Node): number => (isText(node) ? node.length : node.childNodes.length);

/** The selection in one editing area. It is remembered while the focus is elsewhere. */
export function areaCaret(area: HTMLElement) {
  let last: StaticRange | null = null;
  /** The area has just got the focus, and the browser has put the caret in front of the text. */
  let isMisplaced = false;

  /** What is selected, if all of it lies in the area. */
  function range(): Range | null {
    const selection = getSelection();
    const found = selection?.rangeCount ? selection.getRangeAt(0) : null;
    return found && area.contains(found.commonAncestorContainer) ? found : null;
  }

  function remember(): void {
    const found = range();
    if (found) last = new StaticRange(found);
  }
  /** Only followed while the area has the focus: as that passes on, the browser moves the selection. */
  const follow = (): void => void (document.activeElement === area && remember());
  document.addEventListener('selectionchange', follow);
  // On a busy machine the browser tells of the selection when the focus has already passed on.
  area.addEventListener('input', remember);

  const isThere = (node: Node, offset: number): boolean =>
    area.contains(node) && offset <= sizeOf(node);

  function put(node: Node, offset: number): void {
    getSelection()?.collapse(node, offset);
    remember();
  }

  function select({ startContainer, startOffset, endContainer, endOffset }: StaticRange): void {
    getSelection()?.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
    remember();
  }

  function putAtEnd(): void {
    // In front of the line break that ends the text.
    const { lastChild } = area;
    put(area, area.childNodes.length - (lastChild?.nodeName === 'BR' ? 1 : 0));
  }

  /** Where the selection was, or the end. */
  function restore(): void {
    isMisplaced = false;
    const isKnown =
      last &&
      isThere(last.startContainer, last.startOffset) &&
      isThere(last.endContainer, last.endOffset);
    if (last && isKnown) select(last);
    else putAtEnd();
  }
  function onFocus(): void {
    isMisplaced = true;
    queueMicrotask(() => isMisplaced && document.activeElement === area && restore());
  }
  area.addEventListener('focus', onFocus);

  const hasFocus = (): boolean =>
    document.activeElement === area && !isMisplaced && range() !== null;

  /** The caret stays where it is while nodes come and go in front of it: the browser loses count of them. */
  function keep(change: () => void): void {
    const kept = range()?.cloneRange();
    const { length } = area.childNodes;
    change();
    if (kept && area.childNodes.length !== length) select(new StaticRange(kept));
  }

  return {
    keep,
    range,
    put,
    putAtEnd,
    hasFocus,

    /**
     * At the end of a text that has replaced the old one. Without the focus, the caret goes there only when the area
     * gets it: setting the selection would take the focus from another field.
     */
    startAtEnd(): void {
      last = null;
      if (hasFocus()) putAtEnd();
    },

    putAfter(node: Node): void {
      const { parentNode } = node;
      if (parentNode) put(parentNode, [...parentNode.childNodes].indexOf(node as ChildNode) + 1);
    },

    selectNode(node: Node): void {
      const found = document.createRange();
      found.selectNode(node);
      select(new StaticRange(found));
    },

    /** Gives the area the focus, with the caret where it was. Whatever inserts something calls this first. */
    focus(): void {
      if (hasFocus()) return;
      area.focus({ preventScroll: true });
      restore();
    },

    /** Whether anything is selected, or was when the area lost the focus. */
    hasSelection: (): boolean => last !== null && !last.collapsed,

    place(): Place | null {
      const found = range();
      if (!found) return null;
      const { startContainer: node, startOffset: offset } = found;
      if (node === area) return [offset, null];
      const child = [...area.childNodes].findIndex((each) => each.contains(node));
      return [child, isText(node) ? offset : null];
    },

    goTo([at, offset]: Place): void {
      const child = area.childNodes[at];
      if (offset === null || !child) put(area, Math.min(at, area.childNodes.length));
      else put(child, Math.min(offset, sizeOf(child)));
    },

    /** Where the caret stands in the window. */
    rect(): DOMRect | null {
      const found = range();
      if (!found) return null;
      const own = found.getBoundingClientRect();
      if (own.height > 0) return own;
      // In an empty line it has no size of its own: it stands at the start of what follows.
      const { startContainer: node, startOffset: offset } = found;
      const next = node.childNodes[offset] ?? node.childNodes[offset - 1];
      const element = next instanceof Element ? next : area;
      const { left, top, height } = element.getBoundingClientRect();
      return new DOMRect(left, top, 0, height);
    },

    release(): void {
      document.removeEventListener('selectionchange', follow);
      area.removeEventListener('focus', onFocus);
    },
  };
}

export type AreaCaret = ReturnType<typeof areaCaret>;

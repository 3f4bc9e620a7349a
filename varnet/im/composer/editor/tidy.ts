import { GUARD, isBreak, isGuard, isMention, isText } from './nodes';

const guards = (node: Node): boolean => isGuard(node) && isMention(node.nextSibling);

/** Removes guards that guard nothing any more. The caret stays at its letter. */
function free(node: Text): void {
  for (let at = node.data.indexOf(GUARD); at >= 0; at = node.data.indexOf(GUARD)) {
    node.deleteData(at, 1);
  }
  if (node.length === 0) node.remove();
}

/**
 * Restores the form of the area that the editor relies on: joined text nodes, a guard before each
 * mention that begins a line, and a line break at the end, which makes an empty last line visible.
 */
export function tidy(area: HTMLElement): void {
  area.normalize();
  for (const node of [...area.childNodes]) {
    if (isText(node) && node.data.includes(GUARD) && !guards(node)) free(node);
    const before = node.previousSibling;
    if (isMention(node) && (!before || isBreak(before) || isMention(before))) {
      node.before(GUARD);
    }
  }
  if (!isBreak(area.lastChild)) area.append(document.createElement('br'));
}

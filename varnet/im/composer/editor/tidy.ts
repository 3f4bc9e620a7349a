import { GUARD, isBreak, isGuard, isMention, isText } from './nodes';

const guards = (node: Node): boolean => isGuard(node) && isMention(node.nextSibling);

/** Takes guards away that guard nothing any more. The caret stays at its letter. */
function free(node: Text): void {
  for (let at = node.data.indexOf(GUARD); at >= 0; at = node.data.indexOf(GUARD)) {
    node.deleteData(at, 1);
  }
  if (node.length === 0) node.remove();
}

/**
 * Brings the area into the form that the rest of the editor relies on: whole texts, a guard before each
 * mention that no text precedes in its line, and a line break at the end, which keeps an empty last line
 * visible.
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

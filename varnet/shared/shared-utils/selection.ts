declare global {
  /** Makes the reading of the selection tell its errors. */
  var _wvq_debug_selection: boolean | undefined;
}

export const getSelectionTxt = (): string => getSelection()?.toString() ?? '';

/** Copies of all that is selected, in an element that is not on the page. */
export function getSelectionEls(): HTMLDivElement {
  const box = document.createElement('div');
  try {
    const selection = getSelection();
    for (let index = 0; index < (selection?.rangeCount ?? 0); index += 1) {
      const part = selection?.getRangeAt(index).cloneContents();
      if (part) box.append(part);
    }
  } catch (error) {
    if (globalThis._wvq_debug_selection) console.error(error);
  }
  return box;
}

/** Drops a selection that reaches out of the container. */
export function clearOuterSelection(container?: Element | null): void {
  const selection = getSelection();
  if (!container || !selection || selection.isCollapsed) return;
  const { anchorNode, focusNode } = selection;
  if (!container.contains(anchorNode) || !container.contains(focusNode)) {
    selection.removeAllRanges();
  }
}

/** Whether the element is drawn: apps and panels stay loaded out of sight, hidden in several ways. */
export const isShown = (element: Element): boolean =>
  element.checkVisibility({ opacityProperty: true, visibilityProperty: true });

/** Whether the user can see the element, in a window that isn't hidden itself. */
export const isInView = (element: Element): boolean => !document.hidden && isShown(element);

/** Whether the user can see the element: apps and panels stay loaded out of sight, hidden in several ways. */
export const isInView = (element: Element): boolean =>
  !document.hidden && element.checkVisibility({ opacityProperty: true, visibilityProperty: true });

/** The client's own menu, at the foot of the navigation column. */
export function MainMenu() {
  return null;
}

/** What this page does with meetings beyond the state that the screens read. */
export const running = {
  /** From the request for a new meeting until that meeting has ended. */
  isCreating: false,
  isWindowOpen: false,
};

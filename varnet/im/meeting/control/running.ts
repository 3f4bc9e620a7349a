/** The page's own state of meetings, which no screen shows. */
export const running = {
  /** From the request for a new meeting until that meeting has ended. */
  isCreating: false,
  isWindowOpen: false,
};

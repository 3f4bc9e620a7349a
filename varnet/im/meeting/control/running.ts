/** The page's own state of meetings, which no screen shows. */
export const running = {
  /** Whether a new meeting was asked for and hasn't ended yet. */
  isCreating: false,
  isWindowOpen: false,
};

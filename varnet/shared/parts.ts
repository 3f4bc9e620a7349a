/** Which parts of the client this build holds. What would lead to another part stays hidden. */
export const isBuilt = {
  contacts: false,
  workbench: false,
  webApps: false,
  favorites: false,
  /** The dialogs in which people and groups are chosen. */
  pickers: true,
  meetings: false,
};

/** Which parts of the client this build holds. What would lead to another part stays hidden. */
export const isBuilt = {
  contacts: true,
  workbench: true,
  webApps: true,
  miniApps: true,
  meetings: true,
};

/** What has happened to a message since it was sent. */
export const msgStatus = {
  UNKNOWN: 0,
  ORIGIN: 1,
  MODIFY: 2,
  RECALL: 3,
} as const;

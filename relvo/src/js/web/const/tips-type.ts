/** What the system lines of a conversation are about. */
export const tipsType = {
  UNKNOWN: '0',
  GROUP: '1',
  CALL: '2',
  MSG_TYPE: '3',
} as const;

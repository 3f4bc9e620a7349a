/** Kinds of groups, and whether somebody is of this cloud or a contact. */
export const other = {
  GROUP_TYPE_NONE: '0',
  GROUP_TYPE_DEPT: '100',
  GROUP_TYPE_NORMAL: '105',
  GROUP_TYPE_OUTTER: '101',
  IS_EX_CONTACTOR_YES: '1',
  IS_EX_CONTACTOR_NO: '0',
  IS_EX_USER_YES: '1',
  IS_EX_USER_NO: '0',
} as const;

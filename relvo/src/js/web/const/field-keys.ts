/** Fields that the facades add to records. */
export const fieldKeys = {
  isExContactor: 'is_ex_contactor',
  isExUser: 'is_external_user',
  deptListKey: 'dept_list',
  corpListKey: 'corp_list',
  hideFlagKey: 'hide_flag',
} as const;

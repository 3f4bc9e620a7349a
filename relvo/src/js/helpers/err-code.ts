/** Result codes that the client tells apart by name. */
export const errCode = {
  SUCCESS: '0',
  REQUEST_TIMEOUT: '-5',
  TIREN_LOGIN_ELSEWHERE: '10070',
  TIREN_ACTIVE_KICK: '10033',
  TIREN_MODIFY_PASSWORD: '10071',
  TIREN_USER_DISABLE: '10072',
  TIREN_USER_DELETE: '10073',
  TIREN_FORCED_MODIFY_PASSWORD: '10074',
  TIREN_ORG_DISABLE: '10077',
  QRCODE_DIDNOTSCAN: '10009603',
  QRCODE_SUCCESS: '20070',
  QRCODE_EXPIRED: '20071',
} as const;

/** The token is no longer good, or the login that it stands for. */
export const tokenCodes: readonly string[] = ['125', '126', '117'];

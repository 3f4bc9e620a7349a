import { asset } from '../page/public-path';
import { table } from '../values/read';

/** Codes of the organisation's settings, of pass-through pushes and of group requests. */
export const CONSTANTS = {
  // Whether files may be stored on the computer ("1": they may not)
  DATA_NO_LANDING_FALSE: '0',
  DATA_NO_LANDING_TRUE: '1',
  // Pass-through protocols, each followed by its events
  PASS_MESSAGE_COMPANY_CONFIG: '4001',
  PASS_MESSAGE_COMPANY_CONFIG_LANDING: '40011',
  DISABLE_MESSAGE: '10001',
  PASS_MESSAGE_CLOUD: '5001',
  PASS_MESSAGE_CLOUD_ADD: '50011',
  PASS_MESSAGE_CLOUD_DELETE: '50012',
  ADD_CLOUD_LIST: '50013',
  OUT_CLOUD_LIST: '50014',
  CLOUD_LIST_CHANGE: '50015',
  PASS_MESSAGE_COMPANY_MODIFY: '50016',
  PLASEHOLDER: '请输入',
  EXTERNAL_USER_NO: '0',
  EXTERNAL_USER_YES: '1',
  IS_ONE_COMPANY_NO: '0',
  IS_ONE_COMPANY_YES: '1',
  // Why a group can't be used
  GROUP_STATUS_kick: '10005004',
  GROUP_STATUS_DISBAND: '10005001',
  GROUP_STATUS_CLOUD_DIS: '10009323',
  GROUP_STATUS_UNAVAILABLE: '-3',
} as const;

/** Entries of the main navigation. */
export const messageKey = 'message';
export const contactKey = 'contact';
export const workbenchKey = 'workbench';
export const vantryKey = 'vantry';

/** Seconds that the result of a request stays on screen. */
export const loadingDelay = 3;

export const exts = {
  EXTZIP: 'zip',
  EXTWORD: 'doc',
  EXTWORD1: 'docx',
  EXTPDF: 'pdf',
  EXTXLSX: 'xls',
  EXTXLSX1: 'xlsx',
  EXTPPT: 'ppt',
  EXTPPT1: 'pptx',
  EXTTXT: 'txt',
  EXTMP4: 'mp4',
  EXTPNG: 'png',
} as const;

const iconOf = (icon: string, extensions: string) =>
  extensions.split(' ').map((extension) => [extension, icon] as const);

/** Icon of a file by its extension in small letters; "-1" is the icon of all others. */
export const extIconTypes = table({
  ...Object.fromEntries([
    ...iconOf('icon_zip', 'zip'),
    ...iconOf('icon_word', 'doc docx'),
    ...iconOf('icon_pdf', 'pdf'),
    ...iconOf('icon_excel', 'xls xlsx'),
    ...iconOf('icon_txt', 'txt'),
    ...iconOf('icon_mp', 'mp4 rmvb mov webm flv'),
    ...iconOf('icon_ppt', 'ppt pptx'),
    ...iconOf('icon_png', 'png jpg jpeg gif bmp svg webp'),
  ]),
  '-1': 'icon_no',
});

export const defAvatar = asset('img/default-portrait.ffa38153.png');
export const imgDefault = asset('img/img-default.742e2891.png');
export const imgError = asset('img/img-error.703f111e.png');

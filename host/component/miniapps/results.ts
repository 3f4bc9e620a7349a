import type { ApiResult } from './channels';

export const makeApiSuccess = (data?: unknown): ApiResult => ({
  errcode: '0',
  errmsg: 'OK',
  data,
});

export const makeApiFail = ({ errmsg, errcode }: Partial<ApiResult> = {}): ApiResult => ({
  errcode: errcode || '-1',
  errmsg: errmsg || '',
  data: null,
});

import { guid } from '../../util/guid';
import { geData } from '../data-handle/main';
import { endpoint } from './config';

export const getFile = endpoint<'fid' | 'preview' | 'image_type'>({
  path: 'file/get',
  method: 'GET',
  before: { fid: '' },
  givesUrl: true,
});

export const getImgUrl = endpoint({
  path: 'file/get_avatar',
  method: 'GET',
  before: { fid: '', w: '100', h: '100' },
  givesUrl: true,
});

/** The words of a stored audio file. */
export const audioToText = endpoint({
  path: 'file/speech2text',
  method: 'GET',
  before: { fid: '' },
});

/** The words of an audio file that the server doesn't have. */
export const audioToText2 = endpoint<'audio'>({ path: 'pellin2kong/recognition' });

export const imageOcr = endpoint<'img_datas' | 'request_id'>({
  path: 'pellin2kong/image_ocr',
  json: true,
  before: { img_datas: '' },
  after: ({ trans_id = guid(), request_id }) => ({ trans_id, request_id: request_id || trans_id }),
});

const preview = endpoint({
  path: 'file/preview',
  host: 'web_go',
  before: { fid: '', water_mark: '0', fuid: '' },
});

export const getFilePreview: typeof preview = (data) => {
  if (!geData.addrConf.web_go) throw new Error('this server makes no previews');
  return preview(data);
};

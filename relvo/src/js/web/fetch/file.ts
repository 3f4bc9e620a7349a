import { guid } from '../../util/guid';
import { geData } from '../data-handle/main';
import { reading } from './config';

export const getFile = reading<'fid' | 'preview' | 'image_type'>({
  path: 'file/get',
  method: 'GET',
  before: { fid: '' },
  givesUrl: true,
});

export const getImgUrl = reading({
  path: 'file/get_avatar',
  method: 'GET',
  before: { fid: '', w: '100', h: '100' },
  givesUrl: true,
});

/** The words of a stored audio file. */
export const audioToText = reading({
  path: 'file/speech2text',
  method: 'GET',
  before: { fid: '' },
  isWork: true,
});

/** The words of an audio file that the server doesn't have. */
export const audioToText2 = reading<'audio'>({
  path: 'pellin2kong/recognition',
  isWork: true,
});

export const imageOcr = reading<'img_datas' | 'request_id'>({
  path: 'pellin2kong/image_ocr',
  json: true,
  isWork: true,
  before: { img_datas: '' },
  after: ({ trans_id = guid(), request_id }) => ({ trans_id, request_id: request_id || trans_id }),
});

const preview = reading({
  path: 'file/preview',
  host: 'web_go',
  isWork: true,
  before: { fid: '', water_mark: '0', fuid: '' },
});

export const getFilePreview: typeof preview = (data) => {
  if (!geData.addrConf.web_go) throw new Error('this server makes no previews');
  return preview(data);
};

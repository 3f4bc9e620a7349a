import { endpoint, reading } from '../config';

export const getStickerList = reading<'custom'>({ path: 'gointerface/client/stickerList' });
export const addSticker = endpoint<'mid' | 'md5' | 'size' | 'ext' | 'width' | 'height'>({
  path: 'gointerface/client/sticker/add',
});
export const delSticker = endpoint<'mid' | 'md5'>({ path: 'gointerface/client/sticker/del' });

import { changing, reading } from '../config';

export const getStickerList = reading<'custom'>({ path: 'gointerface/client/stickerList' });
export const addSticker = changing<'mid' | 'md5' | 'size' | 'ext' | 'width' | 'height'>({
  path: 'gointerface/client/sticker/add',
});
export const delSticker = changing<'mid' | 'md5'>({ path: 'gointerface/client/sticker/del' });

import type { Handlers } from './handler';

/** What apps know from other clients, and learn here that this one can't do it. */
const keys = [
  'device.geolocation.getLocation',
  'api.share.hideShareMenu',
  'api.share.showShareMenu',
  'api.device.scanCode',
  'api.device.makePhoneCall',
  'api.device.mailTo',
  'device.notification.datePicker',
  'device.notification.multiPicker',
  'biz.file.getFileSystemManager',
  'api.media.chooseMessageFile',
  'api.media.saveImageToPhotosAlbum',
  'api.file.openDocument',
];

function refuse(): never {
  throw new Error('api not support');
}

export const unsupported: Handlers = Object.fromEntries(keys.map((key) => [key, refuse]));

import dayjs from 'dayjs';
import { getText } from '../lang';

const stamp = (): string => dayjs().format('_YYYYMMDD_HHmmss_SSS');

/** What the page calls a pasted picture that lies nowhere. */
const NAMELESS = ['', 'image.png'];

/** A picture without a name of its own is a screenshot. */
export const getSnipName = (name: string): string =>
  NAMELESS.includes(name) ? `${getText('sendFile.screenshot', '截图')}${stamp()}.png` : name;

export const getFile = (data: BlobPart, name: string, type?: string): File =>
  new File([data], name, { type });

export const getTxtFile = (text: string): File =>
  getFile(text, `${getText('sendFile.longText', '长文本消息-')}${stamp()}.txt`, 'text/plain');

export const getZipFile = (data: BlobPart, name: string): File =>
  getFile(data, `${name || getText('sendFile.zip', '压缩包')}.zip`, 'application/zip');

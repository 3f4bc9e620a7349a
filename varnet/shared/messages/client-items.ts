import ondrel from 'ondrel';
import { list, type Rec, record, table } from '../read';
import { getFileExt } from '../shared-utils/files';
import type { ClientItem } from '../types';

/** Makes a message's item from the composer's value; text mixed with pictures makes a list. */
type Builder = (value: unknown) => ClientItem | ClientItem[];

/** 9999 days: a strong notice waits until it is answered. */
const CALL_DELAY_S = 863_913_600;

/** An item that takes the named fields as they are; those that the value lacks stay away. */
function copied(key: string, fields: Rec, names: string): ClientItem {
  const item: ClientItem = { key };
  for (const name of names.split(' ')) {
    if (fields[name] !== undefined) item[name] = fields[name];
  }
  return item;
}

const copying = (key: string, names: string) => (value: unknown) =>
  copied(key, record(value), names);

const textItem = copying('txt', 'val');

function quoteItem(value: unknown): ClientItem {
  const fields = record(value);
  const { quote } = fields;
  const source = quote ? record(quote) : fields;
  return {
    key: 'reference',
    srvMsgId: quote ? source.serverId : source.srvMsgId,
    srvRootMsgId: source.srvRootMsgId,
    origtxt: { v: quote ? source.origtxt : record(source.origtxt).v },
    txt: { v: quote ? fields.val : record(fields.txt).v },
    originJson: source.originJson,
  };
}

function imageItem(value: unknown): ClientItem {
  const fields = record(value);
  const { file } = fields;
  if (file instanceof File) {
    fields.name ??= file.name;
    fields.size ??= file.size;
    fields.ext ??= getFileExt(file.name);
  }
  return copied('img', fields, 'mid name size width height md5 ext url file sticker tag');
}

function tipsItem(value: unknown): ClientItem {
  const { event, sender, time, receiver } = record(value);
  const from = record(sender);
  const to = record(receiver);
  return {
    key: 'tips',
    event,
    sender: { name: from.name, uid: from.uid },
    ...(time !== undefined && { time }),
    receiver: { name: to.name ?? '', uid: to.uid ?? '' },
  };
}

function callItem(value: unknown): ClientItem {
  const times = { createTime: Math.round(Date.now() / 1000), delayTime: CALL_DELAY_S };
  const fields = { ...record(value), ...times };
  return copied('call', fields, 'accept callId createTime delayTime receivers total txt');
}

function linkItem(value: unknown): ClientItem {
  const fields = record(value);
  fields.status ??= '1';
  return copied('link', fields, 'content icon title url status');
}

function miniappItem(value: unknown): ClientItem {
  const fields = record(value);
  fields.name ||= fields.n;
  return copied(
    'miniapp',
    fields,
    'appId ext fId icon logo_media_id imgUrl img_fid name path title url version_type style desc time showImg',
  );
}

function mixedItem(value: unknown): ClientItem {
  const { key } = record(value);
  if (key === 'img') return imageItem(value);
  return textItem(key === 'txt' ? value : { val: '未知的混排消息类型！' });
}

export const clientDataBuilders = table<Builder>({
  [ondrel.MESSAGE_TYPE_TEXT]: textItem,
  [ondrel.MESSAGE_TYPE_QUOTE]: quoteItem,
  [ondrel.MESSAGE_TYPE_FILE]: copying('file', 'mid name size data_no_landing ext'),
  [ondrel.MESSAGE_TYPE_IMG]: imageItem,
  [ondrel.MESSAGE_TYPE_AUDIO]: copying('audio', 'duration mid format size txt md5'),
  [ondrel.MESSAGE_TYPE_VIDEO]: copying(
    'video',
    'duration ext height width mid md5 name format size',
  ),
  [ondrel.MESSAGE_TYPE_CARD]: copying('nameCard', 'company_name name uid mid'),
  [ondrel.MESSAGE_TYPE_TIPS]: tipsItem,
  [ondrel.MESSAGE_TYPE_LINK]: linkItem,
  [ondrel.MESSAGE_TYPE_STRONG_NEWS]: callItem,
  [ondrel.MESSAGE_TYPE_MIXED]: (value) => list(value).map(mixedItem),
  [ondrel.MESSAGE_TYPE_COMBINE]: copying('combine', 'text msgs sum'),
  [ondrel.MESSAGE_TYPE_MINIAPP]: miniappItem,
  [ondrel.MESSAGE_TYPE_POSITION]: copying(
    'location',
    'address latitude longitude md5 mid place s w h',
  ),
});

/** The items of a message. A type that nobody can send has one empty entry. */
export function msgValue2ClientDt(type: string, value: unknown): (ClientItem | undefined)[] {
  const items = clientDataBuilders[type]?.(value);
  return Array.isArray(items) ? items : [items];
}

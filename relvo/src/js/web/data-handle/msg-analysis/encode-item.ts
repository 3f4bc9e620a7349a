import type { Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';
import { tipsEvent } from '../../const';
import { geData } from '../main/ge-data';
import { atKeyRelation, dtKeyRelation } from './key-relation';

/** One piece of content as the screens know it: its kind and its fields under long names. */
export type ClientItem = { key: string; [field: string]: unknown };

interface Encoder {
  /** What is sent of an item, in this order. */
  fields: readonly string[];
  /** What stands for fields that the item lacks. */
  defaults?(item: Rec): Rec;
}

// What clients show that don't know the kind.
const LOW_VER = '<LOW_VER>';

const encoders: { readonly [kind: string]: Encoder } = {
  txt: { fields: ['val', 'tip'] },
  img: {
    fields: [
      'mid',
      'name',
      'md5',
      'size',
      'width',
      'height',
      'ext',
      'hd',
      'dynamic',
      'tip',
      'sticker',
      'tag',
    ],
    defaults: ({ ext }) => ({ hd: true, dynamic: ext === 'gif' }),
  },
  file: {
    fields: [
      'mid',
      'name',
      'size',
      'md5',
      'ext',
      'data_no_landing',
      'online_edit',
      'tip',
      'water_mark',
    ],
    defaults: () => ({ data_no_landing: false, online_edit: false, water_mark: false }),
  },
  audio: { fields: ['duration', 'size', 'mid', 'md5', 'format', 'tip'] },
  video: {
    fields: ['mid', 'name', 'md5', 'size', 'duration', 'height', 'width', 'ext', 'tip'],
  },
  nameCard: { fields: ['uid', 'name', 'mid', 'tip', 'company_name'] },
  link: {
    fields: ['title', 'url', 'content', 'icon', 'status', 'tip'],
    defaults: () => ({ title: '', content: '' }),
  },
  location: {
    fields: [
      'address',
      'ext',
      'height',
      'latitude',
      'longitude',
      'md5',
      'mid',
      'place',
      'size',
      'tip',
      'width',
    ],
    defaults: () => ({ address: '', height: '', md5: '', tip: undefined }),
  },
};

/** Items may have short names already, as those of a location do. */
function encodeFields(item: Rec, { fields, defaults }: Encoder): Rec {
  const otherwise = { tip: LOW_VER, ...defaults?.(item) };
  const entries = fields.map((field) => {
    const short = dtKeyRelation.partner(field);
    return [short, item[field] ?? item[short] ?? Reflect.get(otherwise, field)];
  });
  return Object.fromEntries(entries);
}

/** A system line, told in the name of the user. */
function encodeTips({ receiver, event, notify, tip = LOW_VER, recallTime }: Rec): Rec {
  const known = Object.entries(tipsEvent).find(([name]) => name === event)?.[1];
  const receivers = Array.isArray(receiver) ? receiver.filter(isRecord) : [];
  const content = {
    sender: { n: geData.user_info.name, uid: geData.uid },
    receiver: receivers.map(({ name, uid }) => atKeyRelation.change({ name, uid })),
    event: known?.[1],
    notify,
    ...(recallTime ? { recallTime } : {}),
  };
  return { type: known?.[0], tip, content };
}

/** One entry of a body's `dt`. Kinds without rules of their own are sent as they come. */
export function encodeItem({ key, ...item }: ClientItem): Rec {
  if (key === 'tips') return { tips: encodeTips(item) };
  const encoder = encoders[key];
  return { [key]: encoder ? encodeFields(item, encoder) : item };
}

/*
 * Reads, sums up, builds and forwards the cards of mini apps. `read` takes out the checked fields
 * that a bubble shows and keeps the whole card beside them. The style ties reading to forwarding:
 * `forwarded` writes the value that `read` then reports as shared.
 */
import ondrel from 'ondrel';
import { getText } from '../../lang';
import type { ClientItem } from '../../types';
import { number, type Rec, record, text } from '../../values/read';
import { firstItem } from '../items';
import { copied, type MessageKind, usual } from './kind';

interface MiniAppContent {
  name?: string;
  title?: string;
  desc?: string;
  /** A file, or else an address. */
  logo_media_id?: string;
  icon?: string;
  /** The poster: a file, or else an address. */
  img_fid?: string;
  imgUrl?: string;
  /** A person has shared the card: its poster always shows. */
  isShared: boolean;
  showImg: boolean;
  /** All of the card, for the host that opens it. */
  card: Rec;
}

/**
 * Only these fields are sent, so a new one must be added here or `copied` leaves it out.
 */
const FIELDS =
  'appId ext fId icon logo_media_id imgUrl img_fid name path title url version_type style desc time showImg';
const SHARED = '0';

function build(value: unknown): ClientItem {
  const fields = record(value);
  // An empty name gives way to the short one too: `n` "App" is sent as `name` "App".
  fields.name ||= fields.n;
  return copied('miniapp', fields, FIELDS);
}

export const miniApp: MessageKind<MiniAppContent> = {
  type: ondrel.MESSAGE_TYPE_MINIAPP,
  read(msg) {
    const card = firstItem(msg, 'miniapp');
    return {
      name: text(card.name),
      title: text(card.title),
      desc: text(card.desc),
      logo_media_id: text(card.logo_media_id),
      icon: text(card.icon),
      img_fid: text(card.img_fid),
      imgUrl: text(card.imgUrl),
      isShared: text(card.style) === SHARED,
      showImg: number(card.showImg) === 1,
      card,
    };
  },
  isFilled: ({ name, title, desc }) => Boolean(name || title || desc),
  summary: ({ prefix, typeName, content: { title, name } }) =>
    `${prefix}${typeName('小程序', 'miniapp')} ${title || name || ''}`,
  build,
  offers: [...usual, 'quote', 'forward2H5App'],
  filterTitle: () => getText('records.types.miniApp', '小程序'),
  // The style comes after the spread and so replaces the card's own: a card with style 1 leaves
  // with "0".
  forwarded: ([item]) => ({
    messageType: ondrel.MESSAGE_TYPE_MINIAPP,
    value: { ...item, style: SHARED },
  }),
};

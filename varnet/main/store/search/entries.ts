import { uniqBy } from 'lodash-es';
import { binIntJsonParse } from 'relvo';
import { list, type Rec, record, shortText, text } from '../../../shared/values/read';

const SHORT = [
  ...(['uid', 'gid', 'cid', 'app_id', 'svr_msg_id', 'msgid'] as const),
  ...(['from_uid', 'to_uid', 'to_gid', 'account', 'name', 'from_name', 'sender_name'] as const),
  ...(['avatar', 'avatar_url', 'corp_name', 'worktag', 'worktag_display_zh'] as const),
  ...(['isOutter', 'is_outter', 'member_count', 'type', 'extend_type', 'total'] as const),
  ...(['send_time'] as const),
] as const;
/** Texts of messages, which can be long. */
const LONG = ['content', 'msg_body', 'msgbody'] as const;

type Texts = { readonly [Name in (typeof SHORT | typeof LONG)[number]]?: string };

/** Something that was found. What it stands for shows in which ids it has. */
export interface SearchEntry extends Texts {
  readonly depts: readonly string[];
  readonly highlight: Readonly<Rec>;
  readonly isBot: boolean;
  readonly public: boolean;
  /** Of a conversation or a public account: the messages found in it. */
  readonly list?: readonly SearchEntry[];
  /** Which of them is selected. */
  readonly inSelectIndex?: number;
  /** Of a public account whose articles are listed in full. */
  readonly noMore?: boolean;
  readonly page?: number;
  readonly fileExt?: string;
  readonly fileSize?: string;
}

const isSet = (flag: unknown): boolean => Boolean(flag) && text(flag) !== '0';

export function entryOf(hit: unknown): SearchEntry {
  const fields = record(hit);
  const texts = [
    ...SHORT.map((name) => [name, shortText(fields[name])] as const),
    ...LONG.map((name) => [name, text(fields[name])] as const),
  ].filter(([, value]) => value);
  return {
    ...(Object.fromEntries(texts) as Texts),
    depts: list(fields.depts).map((dept) => shortText(record(dept).name) ?? ''),
    highlight: record(fields.highlight),
    isBot: isSet(fields.isBot),
    public: isSet(fields.public),
  };
}

export const hitsOf = (datas: unknown): SearchEntry[] => list(record(datas).hits).map(entryOf);

/** A conversation with those of its messages that were found. */
export function conversationOf(hit: unknown): SearchEntry {
  const messages = uniqBy(hitsOf(record(hit).part), 'svr_msg_id');
  return { ...entryOf(hit), list: messages, inSelectIndex: -1 };
}

/** The first item of a message's body, whose ids lose no digit. */
export const firstItem = (body = ''): Rec =>
  record(list(record(binIntJsonParse(body, false)).dt)[0]);

export function fileOf(hit: unknown): SearchEntry {
  const entry = entryOf(hit);
  const { ext, s } = record(firstItem(entry.msg_body).file);
  return { ...entry, fileExt: text(ext)?.toLowerCase(), fileSize: text(s) };
}

/** A public account, or a mini-app. */
export function appOf(hit: unknown): SearchEntry {
  const { logo_media_id, logo_url, app_name, name } = record(hit);
  return {
    ...entryOf(hit),
    name: shortText(app_name) ?? shortText(name),
    avatar: text(logo_media_id),
    avatar_url: text(logo_url),
  };
}

/** The articles of a public account, each with the account's face. */
export function articlesOf(hit: unknown): SearchEntry[] {
  const { app_id, name, avatar, avatar_url } = appOf(hit);
  return hitsOf(hit).map((article) => ({ ...article, app_id, name, avatar, avatar_url }));
}

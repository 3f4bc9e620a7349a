import ondrel from 'ondrel';
import { getText } from '../lang';
import { imAction } from '../page';
import { list, type Rec, record, table, text } from '../read';
import { foldAppId, foldGroupId, getAliasById } from '../records';
import type { MessageBody } from '../types';
import { tipsEvents } from './tips';

export interface SummaryOptions {
  msg: MessageBody;
  /** The conversation, or the entry that stands for folded ones. */
  id?: string;
  sessionType?: string;
  /** What the caller knows: the sender's name, and the current user's id. */
  userInfo?: { sendName?: string; uid?: string };
  /** Leave out whose name card it is. */
  hideCard?: boolean;
  /** Type names in brackets and in the user's language; else bare. */
  showTypePrefix?: boolean;
  /** Prefer what the current user calls the sender. */
  showAlias?: boolean;
  /** Two summaries are to be equal only when the messages carry the same content. */
  assimilate?: boolean;
}

/** One message, with what its summary is made of at hand. */
interface Subject extends SummaryOptions {
  prefix: string;
  /** The first item's fields in each of their two forms. */
  wire(kind: string): Rec;
  client: Rec;
  typeName(name: string, key: string): string;
}

type Summary = (subject: Subject) => string;

const lookUp = (key: string, fallback: string): string =>
  getText(`sessionPage.message.${key}`, fallback);

/** Whether an app has marked its message as not for the desktop. */
export function notPlatformSupport(attachment: unknown): boolean {
  const platform = Number(record(attachment).platformSupport) || 0;
  return platform !== 0 && platform !== 2;
}

function prefixOf({ msg, id, sessionType, userInfo, showAlias }: SummaryOptions): string {
  if (id === foldGroupId) return msg.originSesName ? `${msg.originSesName}：` : '';
  if (sessionType !== ondrel.CONVERSATION_TYPE_GROUP && id !== foldAppId) return '';
  const alias = showAlias ? getAliasById(msg.u?.uid) : '';
  return `${alias || userInfo?.sendName || msg.u?.n || msg.user?.name || '-'}：`;
}

const named =
  (name: string, key: string): Summary =>
  ({ prefix, typeName }) =>
    prefix + typeName(name, key);

/** A type name alone: the file is told only where equal summaries must mean equal files. */
const media =
  (name: string, key: string): Summary =>
  ({ prefix, typeName, wire, assimilate }) =>
    prefix + typeName(name, key) + ((assimilate && text(wire(key).mid)) || '');

const unknown = named('未知消息', 'unkonwn');

const plainText: Summary = ({ prefix, client, wire }) =>
  prefix + (text(client.val) || text(wire('txt').v) || '');

function image({ prefix, typeName, wire, client, assimilate }: Subject): string {
  const item = wire('img');
  const mid = text(item.mid) || text(client.mid);
  if (assimilate && mid) return prefix + typeName('图片', 'img') + mid;
  const sticker = (name: unknown) => prefix + typeName(text(name) || '表情', 'gifEmoji');
  if (Number(item.sticker ?? client.sticker) === 1) return sticker(item.tag ?? client.tag);
  const known = mid ? imAction().emo?.getEmojiItemByMid?.(mid) : undefined;
  return known ? sticker(known.name) : prefix + typeName('图片', 'img');
}

/** The wire item when there is one, else the client item. */
const either = ({ wire, client }: Subject, kind: string): Rec => ({ ...client, ...wire(kind) });

function position(subject: Subject): string {
  const { place, address } = either(subject, 'location');
  const where = (text(place) ?? '') + (address ? `(${address})` : '');
  return `${subject.prefix}${subject.typeName('位置', 'address')} ${where}`;
}

function link(subject: Subject): string {
  const title = text(either(subject, 'link').title);
  return subject.prefix + subject.typeName('Link', 'link') + (title ? ` ${title}` : '');
}

function nameCard({ prefix, wire, client, msg, userInfo, hideCard }: Subject): string {
  if (hideCard) return `${prefix}[名片]`;
  const name = text(wire('nameCard').n) || text(client.name) || '[名片]';
  if (msg.u?.uid === userInfo?.uid) return getText('card.to', '你推荐了') + name;
  const sender = userInfo?.sendName || msg.u?.n || msg.user?.name || '';
  return sender + getText('card.form', '向你推荐了') + name;
}

function tip({ msg, client, wire, userInfo }: Subject): string {
  const tips = wire('tips');
  const item = msg.client_dt?.[0] ? client : record(tips.content ?? tips);
  const toText = tipsEvents[text(item.event) ?? ''] ?? tipsEvents._unkonwn;
  const group = msg.originSesName ? `${msg.originSesName}：` : '';
  return group + (toText?.({ ...item, uid: userInfo?.uid }) ?? '');
}

function appMessage({ prefix, typeName, wire, assimilate }: Subject): string {
  const attachment = wire('attachment');
  if (notPlatformSupport(attachment)) {
    return getText('messageTips.platformNotSupport', '收到不支持的消息，请在手机端查看');
  }
  const body = record(attachment.body);
  const head = text(attachment.summary) || text(record(attachment.head).text) || '';
  const title = text(body.title) ?? '';
  const content = text(body.content) ?? '';
  const name = typeName('应用消息', 'app');
  if (assimilate) return prefix + name + [head, title, content].join('\n');
  if (head === '群公告') return `${prefix}[群公告] ${content}`;
  return prefix + (head || title || content || name);
}

function file({ prefix, typeName, wire, client }: Subject): string {
  const name = text(wire('file').n) || text(client.name) || '';
  return `${prefix}${typeName('文件', 'file')} ${name}`;
}

const quote: Summary = ({ prefix, wire, client }) =>
  prefix + (text(record(wire('reference').txt).v) || text(record(client.txt).v) || '[引用]');

const strongNotice: Summary = ({ prefix, typeName, wire }) =>
  `${prefix}${typeName('强通知', 'call')} ${text(record(wire('call').txt).v) ?? ''}`;

const combined: Summary = ({ prefix, wire, assimilate }) =>
  `${prefix}[聊天记录]${assimilate ? (wire('combine').sum ?? '') : ''}`;

function miniapp(subject: Subject): string {
  const { title, name } = either(subject, 'miniapp');
  const shown = text(title) || text(name) || '';
  return `${subject.prefix}${subject.typeName('小程序', 'miniapp')} ${shown}`;
}

function mixed({ prefix, msg }: Subject): string {
  const image = () => `[${lookUp('img', '图片')}]`;
  const other = () => `[${lookUp('unkonwn', '未知消息')}]`;
  const parts = msg.dt
    ? list(msg.dt).map((item) => {
        const { txt, img } = record(item);
        return txt ? (text(record(txt).v) ?? '') : img ? image() : other();
      })
    : list(msg.client_dt).map((item) => {
        const { key, val } = record(item);
        return text(val) || (key === 'img' ? image() : other());
      });
  return prefix + (parts.join('') || '[图文]');
}

const summaries = table<Summary>({
  [ondrel.MESSAGE_TYPE_TEXT]: plainText,
  [ondrel.MESSAGE_TYPE_SYSTEM_EMOJI]: named('系统表情', 'systemEmo'),
  [ondrel.MESSAGE_TYPE_USERP_EMOJI]: named('自定义表情', 'userEmo'),
  [ondrel.MESSAGE_TYPE_IMG]: image,
  [ondrel.MESSAGE_TYPE_AUDIO]: media('语音', 'audio'),
  [ondrel.MESSAGE_TYPE_VIDEO]: media('视频', 'video'),
  [ondrel.MESSAGE_TYPE_POSITION]: position,
  [ondrel.MESSAGE_TYPE_LINK]: link,
  [ondrel.MESSAGE_TYPE_LUCKY_MONEY]: named('红包', 'unknownType'),
  [ondrel.MESSAGE_TYPE_CARD]: nameCard,
  [ondrel.MESSAGE_TYPE_TIPS]: tip,
  [ondrel.MESSAGE_TYPE_ATTACHMENT]: appMessage,
  [ondrel.MESSAGE_TYPE_FILE]: file,
  [ondrel.MESSAGE_TYPE_QUOTE]: quote,
  [ondrel.MESSAGE_TYPE_STRONG_NEWS]: strongNotice,
  [ondrel.MESSAGE_TYPE_COMBINE]: combined,
  [ondrel.MESSAGE_TYPE_MINIAPP]: miniapp,
  [ondrel.MESSAGE_TYPE_MIXED]: mixed,
});

/** One line that tells what a message says. */
export function messageFormat(options: SummaryOptions): { type: string; text: string } {
  const { msg, showTypePrefix = true } = options;
  const items = record(msg.dt?.[0]);
  const subject: Subject = {
    ...options,
    prefix: prefixOf(options),
    wire: (kind) => record(items[kind]),
    client: record(msg.client_dt?.[0]),
    typeName: (name, key) => (showTypePrefix ? `[${lookUp(key, name)}]` : name),
  };
  const type = text(msg.r?.type) ?? '';
  const summary = summaries[type];
  if (!summary) return { type: ondrel.MESSAGE_TYPE_UNKNOWN, text: unknown(subject) };
  return { type, text: summary(subject) };
}

import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { imState } from '../../../shared/page';
import { list, type Rec, record, text } from '../../../shared/values/read';

/** What a class has to know of a conversation. */
interface ClassedSession {
  id: string;
  type?: string;
  label?: unknown;
}

/** What the classes have to know of each other and of the user. */
export interface ClassContext {
  classes(): readonly ConvClass[];
  isUnread(id: string): boolean;
}

/** A class as it is stored and edited. */
export interface ConvClassEntry {
  id: string;
  name?: string;
  conversations?: readonly string[];
  isShow: number;
}

type Test = (session: ClassedSession, context: ClassContext) => boolean;

export const sessionWith = (id: string) => imState()?.session.sessionInfo.get(id);

export const ALL = '1';
export const UNREAD = '4';

/** In the order in which they stand until the user sorts them. */
const BUILT_IN = new Map<string, { name: string; holds: Test }>([
  [ALL, { name: '全部', holds: () => true }],
  ['3', { name: '群聊', holds: ({ type }) => type === ondrel.CONVERSATION_TYPE_GROUP }],
  ['2', { name: '单聊', holds: ({ type }) => type === ondrel.CONVERSATION_TYPE_SINGLE }],
  [UNREAD, { name: '未读', holds: ({ id }, context) => context.isUnread(id) }],
  ['5', { name: '免打扰', holds: ({ id }) => Number(sessionWith(id)?.isCall) === 1 }],
  ['6', { name: '未分组', holds: ({ id }, context) => !context.classes().some(isUsersWith(id)) }],
  ['7', { name: '数字人', holds: ({ label }) => Number(label) === 1 }],
]);

/** Classes of users are named by the time of their making. */
const FIRST_USER_CLASS = 100_000;

export const isBuiltinConvCls = (id: unknown): boolean => Number(id) < FIRST_USER_CLASS;

const isUsersWith = (id: string) => (one: ConvClass) =>
  !one.isBuiltin && one.isShow === 1 && one.lists(id);

/** A tab of the conversation list. It is replaced whole when the configuration changes. */
export class ConvClass {
  readonly id: string;
  readonly name?: string;
  readonly conversations?: readonly string[];
  /** 1: it has a tab. */
  readonly isShow: number;
  readonly isBuiltin: boolean;
  /** Of a newer client. */
  readonly isUnknow: boolean;
  readonly ui_name: string;
  readonly incSesId: (session: ClassedSession) => boolean;

  constructor({ id, name, conversations, isShow }: ConvClassEntry, context: ClassContext) {
    const builtIn = BUILT_IN.get(id);
    this.id = id;
    this.name = name;
    this.conversations = conversations;
    this.isShow = isShow;
    this.isBuiltin = isBuiltinConvCls(id);
    this.isUnknow = this.isBuiltin && !builtIn;
    this.ui_name = name || builtIn?.name || getText('convClass.unknown', '未知分组-$0', [id]);
    this.incSesId = (session) =>
      builtIn ? builtIn.holds(session, context) : this.lists(session.id);
  }

  lists(id: string): boolean {
    return this.conversations?.includes(id) ?? false;
  }
}

function entryOf(stored: Rec): ConvClassEntry {
  const { id, name, isShow, conversations } = stored;
  return {
    id: text(id) ?? '',
    name: text(name),
    isShow: Number(isShow) === 1 ? 1 : 0,
    ...(Array.isArray(conversations) && { conversations: conversations.map(String) }),
  };
}

/** The stored classes, with those that every user has. */
export function convClasses(classifies: unknown, context: ClassContext): ConvClass[] {
  const stored = list(classifies).map((entry) => entryOf(record(entry)));
  const missing = [...BUILT_IN.keys()]
    .filter((id) => !stored.some((entry) => entry.id === id))
    .map((id) => ({ id, isShow: id === ALL ? 1 : 0 }));
  const first = missing.some(({ id }) => id === ALL) ? [] : stored.splice(0, 1);
  return [...first, ...missing, ...stored]
    .filter(({ id }) => id)
    .map((entry) => new ConvClass(entry, context));
}

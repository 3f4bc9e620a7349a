import ondrel from 'ondrel';
import type { ReactNode } from 'react';
import type words from '../../../../words/zh.json';
import { kindOf, type MessageKind } from '../../../shared/messages';
import { loginText } from '../../../shared/page';
import { ownNameOf } from '../../../shared/records';
import { getCurrTs } from '../../../shared/shared-utils';
import { number, record, text } from '../../../shared/values/read';
import type { RightMenuItem } from '../../../shared/widgets/right-menus';
import { leads } from '../../members/roles';
import { store } from '../../store';
import type { MessageConversation, MessageData } from '../item';
import { fileOf, type MenuFile } from './file';

/** All that the entries of one menu go by, found out when it opens. */
export interface Subject {
  data: MessageData;
  session: MessageConversation;
  type: string;
  kind: MessageKind;
  sender: { uid: string; name: string };
  isOwn: boolean;
  /** In the user's conversation with himself. */
  isToSelf: boolean;
  isGroup: boolean;
  /** The user leads the group. */
  isManager: boolean;
  /** Seconds since it was sent. */
  age: number;
  /** It is in the editor now. */
  isInEdit: boolean;
  /** The picture under the pointer. */
  picture?: HTMLImageElement;
  file?: MenuFile;
  /** The message on the screen. */
  item: Element | null;
}

/** What stands in the menu. */
export interface MenuItem extends RightMenuItem {
  key?: string;
}

/** What an entry is called where its title doesn't say it. */
type Named = keyof (typeof words)['messagePageNav'];

interface Offer {
  key: string;
  isOffered(subject: Subject): unknown;
  title?(subject: Subject): ReactNode;
  run?(subject: Subject): unknown;
  /**
   * Items to show in place of this entry, for entries that make several or know themselves whether
   * they are enabled.
   */
  items?(subject: Subject): MenuItem[];
}

export type Entry = Offer &
  (
    | { key: Named }
    | { title(subject: Subject): NonNullable<ReactNode> }
    | { items(subject: Subject): MenuItem[] }
  );

export interface Opened {
  data: MessageData;
  session: MessageConversation;
  /** What the pointer pressed; nothing where a key opened the menu. */
  pressed?: Element;
  item: Element | null;
}

function pictureAt(pressed?: Element): HTMLImageElement | undefined {
  if (pressed instanceof HTMLImageElement && pressed.matches('.item-pic')) return pressed;
  // The sign for what is loading may lie above it.
  return pressed?.closest('.pic-frame')?.querySelector<HTMLImageElement>('.item-pic') ?? undefined;
}

export function subjectOf({ data, session, pressed, item }: Opened): Subject {
  const { r, u } = data.msg;
  const type = text(r?.type) ?? '-1';
  const own = loginText('uid');
  const sender = text(u?.uid) ?? '-1';
  const isGroup = session.type === ondrel.CONVERSATION_TYPE_GROUP;
  const picture = pictureAt(pressed);
  return {
    data,
    session,
    type,
    isGroup,
    picture,
    item,
    kind: kindOf(type),
    sender: { uid: sender, name: ownNameOf(sender, u?.n) },
    isOwn: sender === own,
    isToSelf: session.id === own,
    isManager: isGroup && leads(store.state.group.groupInfo.get(session.id)?.permissions),
    age: getCurrTs() - (number(r?.ts) || getCurrTs()),
    isInEdit:
      data.serverId !== undefined && window._msgInputCom?.state.modifyInfo?.id === data.serverId,
    file: fileOf(data.msg, type, picture?.dataset.fid),
  };
}

/** Marked for everybody in the conversation, and by whom. */
export function markOf({ data }: Subject): { isMarked: boolean; by?: string } {
  const { action, op_uid } = record(data.msg.r?.pin);
  return { isMarked: number(action) === 1, by: text(op_uid) };
}

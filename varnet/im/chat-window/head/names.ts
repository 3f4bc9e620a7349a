import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { getAliasById } from '../../../shared/records';
import type { SessionRecord } from '../../../shared/types';
import { store } from '../../store';

const { app, group } = store.state;

interface Names {
  shown: string;
  hint: string;
  /** Members of a group. */
  count?: string;
}

const failed = (key: string): string => `[${getText(`sessionPage.error.${key}`, '信息加载失败')}]`;

/** What the server calls it. */
function ownName({ id, type, title }: SessionRecord): string {
  if (type === ondrel.CONVERSATION_TYPE_SINGLE) return title || failed('userInfo');
  if (type === ondrel.CONVERSATION_TYPE_APP) {
    return title || app.appInfo.get(id)?.name || failed('appInfo');
  }
  return title || group.groupInfo.get(id)?.name || failed('groupInfo');
}

/** The user's own name for a person or a group takes the place of the server's, which is then in the hint. */
export function namesOf(session: SessionRecord): Names {
  const { id, type } = session;
  const name = ownName(session);
  const alias = getAliasById(id);
  const hint = [
    `${getText('messagePage.head.name', '名称：')}${name}`,
    alias && `${getText('messagePage.head.alias', '备注：')}${alias}`,
  ];
  const isGroup = type === ondrel.CONVERSATION_TYPE_GROUP;
  return {
    shown: alias || name,
    hint: hint.filter(Boolean).join('\n'),
    count: isGroup ? group.groupInfo.get(id)?.number : undefined,
  };
}

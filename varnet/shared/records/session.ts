import ondrel from 'ondrel';
import { readBody } from '../messages/body';
import { imState, loginText, mainState } from '../page';
import type { SessionRecord } from '../types';
import { list, type Rec, record, shortText, text } from '../values/read';

interface Shown {
  name?: string;
  avatar?: string;
  avatarUrl?: string;
}

/** What the stores know of the person, app or group that a conversation without a name is with. */
export function knownPeer(type: string, id: string): Shown | undefined {
  if (type === ondrel.CONVERSATION_TYPE_SINGLE) return mainState()?.userInfo.userInfo.get(id);
  if (type === ondrel.CONVERSATION_TYPE_GROUP) return imState()?.group.groupInfo.get(id);
  if (type !== ondrel.CONVERSATION_TYPE_APP) return undefined;
  const app = imState()?.app.appInfo.get(id);
  return { ...app, avatarUrl: app?.url };
}

const flag = (value: unknown): number | string => text(value) || 0;

function isOneCompany(info: Rec, label: number, hostCid?: string): string {
  const ownCid = loginText('cid');
  // Where both organisations are known they decide, also over what a robot's label says.
  if (hostCid && ownCid) return hostCid === ownCid ? '1' : '0';
  return label > 0 ? '1' : text(info.is_one_company) || '1';
}

/** A conversation entry of the server as the screens know it. */
export function sessionFormat(entry: Rec, uid: string): SessionRecord {
  const info = record(entry.info);
  const last = record(list(entry.msg)[0]);
  const flags = record(entry.explicit_flag);
  const setting = record(entry.setting);
  const id = text(entry.id) || text(entry.conversation_id) || '';
  const type = text(entry.conversation_type) ?? '';
  const name = shortText(info.name);
  const stored = name ? undefined : knownPeer(type, id);
  const unread = Number(entry.unread_msg_num) || 0;
  const follows = mainState()?.msgTrain.followUsers.has(id) ? unread : 0;
  const label = Number(info.label) || 0;
  const hostCid = text(record(list(info.corp_list)[0]).cid) || text(info.host_cid);
  const updateTime = text(entry.update_time) || '0';
  return {
    id,
    title: name || stored?.name || '',
    type,
    // Decoded by the client library.
    msg: last.msg ? readBody(last.msg) : '',
    flags: {
      at: flag(flags.at_msg),
      audio: flag(flags.audio_msg),
      follow: follows > 0 ? 1 : flag(flags.follow_msg),
      emoji: flag(flags.emoji_msg),
    },
    isTop: text(setting.top) || '0',
    isCall: text(setting.do_not_disturb) || '0',
    mark: unread,
    topTime: text(entry.top_time) || '0',
    updateTime,
    sortWeight: Number(updateTime),
    avatar: text(info.avatar) || stored?.avatar || '',
    avatarUrl: text(info.avatar_url) || stored?.avatarUrl || '',
    account: shortText(info.account),
    tag: [],
    maxServerId: text(last.srv_msg_id) || '0',
    fromId: id,
    toUid: uid,
    isExternalUser: text(info.is_external_user) ?? '',
    label,
    isOneCompany: isOneCompany(info, label, hostCid),
    host_cid: hostCid,
    groupStatus: '1',
    isIdleUser: text(info.status) === ondrel.USER_STATUS_DISABLED,
    groupType: text(info.type) || false,
    isPublicGroup: text(info.is_public) === '1',
  };
}

import ondrel from 'ondrel';
import type { SessionRequest } from '../../../im/opener';
import { getText } from '../../../shared/lang';
import { im } from '../../../shared/page/event-names';
import { record, text } from '../../../shared/values/read';
import { toast } from '../../../shared/widgets/toast';
import { inDesktop } from '../../desktop';
import { event } from '../../event/bus';
import { firstItem, type SearchEntry } from './entries';

const MINI_APP = '4';
const FAILED_SECONDS = 3;

interface Target
  extends Pick<SessionRequest, 'type' | 'sessionId' | 'serverId' | 'openAppMsgUrl' | 'urltarget'> {
  title?: string;
}

const group = (sessionId?: string, serverId?: string): Target => ({
  type: ondrel.CONVERSATION_TYPE_GROUP,
  sessionId,
  serverId,
});

/** The one-to-one conversation with the other person of that message. */
const single = ({ from_uid, to_uid, svr_msg_id }: SearchEntry, self: string): Target => ({
  type: ondrel.CONVERSATION_TYPE_SINGLE,
  sessionId: from_uid === self ? to_uid : from_uid,
  serverId: svr_msg_id,
});

function article({ app_id, msgid, msgbody }: SearchEntry): Target {
  const { url, urltarget } = record(firstItem(msgbody).attachment);
  return {
    type: ondrel.CONVERSATION_TYPE_APP,
    sessionId: app_id,
    serverId: msgid,
    openAppMsgUrl: text(url),
    urltarget: text(urltarget),
  };
}

function targetOf(entry: SearchEntry, self: string): Target | undefined {
  const first = entry.list?.[0];
  if (entry.app_id) return article(entry);
  if (entry.uid && first) {
    return { ...single(first, self), title: first.from_uid === self ? '' : first.name };
  }
  if (entry.uid) return { type: ondrel.CONVERSATION_TYPE_SINGLE, sessionId: entry.uid };
  if (entry.gid) return group(entry.gid, first?.svr_msg_id);
  if (entry.to_gid) return group(entry.to_gid, entry.svr_msg_id);
  return entry.to_uid ? single(entry, self) : undefined;
}

async function openMiniApp({ app_id: appId, name }: SearchEntry): Promise<void> {
  const answer = await inDesktop((host) => host.openMiniApp({ appId, name }));
  if (Number(record(answer).errCode ?? -1) === 0) return;
  const content = getText('webApps.miniFailed', '小程序打开失败。');
  toast.error({ content, duration: FAILED_SECONDS });
}

/** Goes to what was found: to a conversation, to the very message in it, or into a mini-app. */
export function openEntry(entry: SearchEntry, self: string): void {
  if (entry.extend_type === MINI_APP) {
    void openMiniApp(entry);
    return;
  }
  const target = targetOf(entry, self);
  if (!target) return;
  const { title = entry.name, serverId = '', openAppMsgUrl = '', ...where } = target;
  const isOutside = entry.isOutter === '1';
  event.emit(im.createSession, {
    ...where,
    data: {
      isExternalUser: entry.isOutter,
      isOneCompany: isOutside ? '0' : '1',
      avatarUrl: entry.avatar_url,
      title,
    },
    serverId,
    openAppMsgUrl,
    _by: 'search',
  });
}

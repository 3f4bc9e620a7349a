import ondrel from 'ondrel';
import { codeOf, isLost } from '../../shared/answers/answer';
import { getText } from '../../shared/lang';
import { mainAction } from '../../shared/page';
import type { SessionRecord } from '../../shared/types';
import { toast } from '../../shared/widgets/toast';
import { store } from '../store';
import type { Asker, SessionRequest } from './request';

/** What is found of a peer that the server has no conversation with. */
export type Found = Partial<SessionRecord> & { cid?: string };

/**
 * "told": the user knows already why nothing opens, or has been asked something. "unanswered": nobody knows whether there
 * is such a peer.
 */
type Probe = (
  id: string,
  request: Pick<SessionRequest, 'invite_uid' | '_by'>,
  asker: Asker,
) => Promise<Found | 'told' | 'unanswered' | undefined>;

const TOO_MANY = 10005016;
const TIP_SECONDS = 3;

async function findPerson(id: string): Promise<Found | 'unanswered' | undefined> {
  const people = mainAction()?.userInfo;
  const user = await people?.getUserData(id, undefined, 'single_ses');
  if (!user?.name) return people?.isUnanswered(id) ? 'unanswered' : undefined;
  return {
    id,
    type: ondrel.CONVERSATION_TYPE_SINGLE,
    title: user.name,
    avatar: user.avatar,
    avatarUrl: user.avatarUrl,
    account: user.account,
    cid: user.cid,
    isExternalUser: user.externalUser,
    isOneCompany: user.oneCompany,
    label: Number(user.label) || 0,
    isIdleUser: user.isIdleUser,
  };
}

const findGroup: Probe = async (id, request, asker) => {
  const answer = await store.action.group.getGroupInfo(id);
  if (codeOf(answer) === TOO_MANY) {
    const content = getText('openSession.tooMany', '请求过于频繁，打开会话失败，请稍后再试。');
    if (asker.mayBeTold()) toast.warning({ content, duration: TIP_SECONDS });
    return 'told';
  }
  if (isLost(answer)) return 'unanswered';
  const group = answer.formatData;
  if (!group?.name) return undefined;
  if (group.isInGroup) {
    const { name: title, avatar, avatarUrl, cid } = group;
    return { id, type: ondrel.CONVERSATION_TYPE_GROUP, title, avatar, avatarUrl, cid };
  }
  if (!request.invite_uid && request._by !== 'search') return undefined;
  asker.askToJoin(group);
  return 'told';
};

async function findApp(id: string): Promise<Found | 'unanswered' | undefined> {
  const app = await store.action.app.getAppInfo(id);
  if (!app.name) return 'err_code' in app && isLost(app) ? 'unanswered' : undefined;
  const { name: title, avatar, url: avatarUrl } = app;
  return { id, type: ondrel.CONVERSATION_TYPE_APP, title, avatar, avatarUrl };
}

/** In the order in which a peer of unknown kind is looked for. */
export const probes: ReadonlyMap<string, Probe> = new Map<string, Probe>([
  [ondrel.CONVERSATION_TYPE_SINGLE, findPerson],
  [ondrel.CONVERSATION_TYPE_GROUP, findGroup],
  [ondrel.CONVERSATION_TYPE_APP, findApp],
]);

import { pickBy } from 'lodash-es';
import ondrel from 'ondrel';
import { codeOf, reasonOf } from '../../shared/answer';
import { getText } from '../../shared/lang';
import { Latest } from '../../shared/latest';
import { bus, loginText, mainAction } from '../../shared/page';
import { record, text } from '../../shared/read';
import { getCurrTs } from '../../shared/shared-utils';
import { toast } from '../../shared/toast';
import type { SessionRecord } from '../../shared/types';
import { store } from '../store';
import type { GroupInfo } from '../store/groups/state';
import { isStranger } from './contact-guard';
import { openJoinGroupModal } from './join-group';
import { type Found, probes } from './probes';
import { NO_CONTACT, type OpenResult, type SessionRequest } from './request';

export { openJoinGroupModal } from './join-group';
export type { OpenResult, SessionRequest } from './request';

const TIP_SECONDS = 3;
/** What the server answers for a conversation that it doesn't have. */
const NO_SESSION = 10000027;

const DONE: OpenResult = { res: { err_code: '0' } };
const MISSING: OpenResult = { res: { err_code: '-303', err_msg: '会话不存在！' } };
const STRANGER: OpenResult = {
  res: { err_code: String(NO_CONTACT), err_msg: '请先添加对方为联系人！' },
};

function missing({ openSession = true }: SessionRequest): OpenResult {
  const content = getText('openSession.missing', '打开会话失败，目标会话不存在。');
  if (openSession) toast.warning({ content, duration: TIP_SECONDS });
  return MISSING;
}

/** A conversation that nobody has written in yet. */
const localSession = ({ cid, ...found }: Found, id: string): SessionRecord => ({
  id,
  type: '1',
  title: '',
  avatar: '',
  avatarUrl: '',
  msg: null,
  mark: 0,
  tag: [],
  flags: { at: '0', audio: '0', follow: '0', emoji: '0' },
  isTop: '0',
  isCall: '0',
  topTime: '0',
  updateTime: '0',
  sortWeight: getCurrTs(),
  maxServerId: '0',
  fromId: id,
  toUid: loginText('uid'),
  host_cid: cid,
  isLocalSes: true,
  isExternalUser: '0',
  isOneCompany: '1',
  label: 0,
  groupStatus: '1',
  isIdleUser: false,
  groupType: false,
  isPublicGroup: false,
  ...pickBy(found, (value) => value !== undefined),
});

function knownWith(account: string): string | undefined {
  for (const session of store.state.session.sessionInfo.values()) {
    if (session.account === account) return session.id;
  }
  return undefined;
}

const isHere = (id: string): boolean => {
  const { sessionInfo, sessionList } = store.state.session;
  return sessionInfo.has(id) && sessionList.some((entry) => entry.id === id);
};

const openings = new Latest(() => loginText('uid'));

function show(id: string, { serverId, _by }: SessionRequest): void {
  const { session } = store.action;
  if (_by === 'search') session.toppedSession(id);
  mainAction()?.msgTrain.setCurrConvClsId(null);
  mainAction()?.mainInfo.setCurrent2Msg();
  void session.setCurrent(id, serverId);
  bus()?.emit('scrollToSession', id);
}

/** The id of the person with the account, or why there is none to talk to. */
async function idOf(account: string, request: SessionRequest): Promise<string | OpenResult> {
  const known = knownWith(account);
  if (known) return known;
  const found = await mainAction()?.search.searchUserByAccount(account);
  const uid = text(found?.uid);
  if (!uid) return missing(request);
  return isStranger(request.data ?? {}, request.needAddFriendErrMsg) ? STRANGER : uid;
}

/** Makes a conversation with a peer that exists. Answers nothing when the user was told or asked something. */
async function create(
  id: string,
  types: Iterable<string>,
  request: SessionRequest,
): Promise<OpenResult | undefined> {
  const { _by, invite_uid, needAddFriendErrMsg } = request;
  const askToJoin = (group: GroupInfo): void =>
    void openJoinGroupModal(group, openOrCreateSession, _by, invite_uid);
  for (const type of types) {
    const found = await probes.get(type)?.(id, { _by, invite_uid, askToJoin });
    if (found === 'told') return undefined;
    if (!found) continue;
    if (isStranger(found, needAddFriendErrMsg)) return STRANGER;
    store.action.session.update({ key: id, value: localSession(found, id) });
    return DONE;
  }
  return missing(request);
}

/** Makes sure of a conversation that isn't here, or that the server shall be asked for. */
async function fetch(id: string, request: SessionRequest): Promise<OpenResult | undefined> {
  const { type = ondrel.CONVERSATION_TYPE_SINGLE } = request;
  const answer = await store.action.session.getOnlySession({ sessionId: id, type });
  const code = codeOf(answer);
  if (code === NO_SESSION) return create(id, [type], request);
  if (code !== 0) return { res: { err_code: String(code), err_msg: reasonOf(answer) } };
  const isClear = probes.has(text(record(answer.datas).conversation_type) ?? '');
  return isClear ? DONE : create(id, probes.keys(), request);
}

/**
 * Opens a conversation for whoever asks, also with somebody to whom nobody has written yet. A request
 * that fails on its way doesn't keep it from opening: the next sync brings the rest.
 */
export async function openOrCreateSession(
  request: SessionRequest,
): Promise<OpenResult | undefined> {
  const { account, openSession = true, needRequestServer = false } = request;
  const counts = openSession ? openings.start() : openings.join();
  const byAccount = !request.sessionId && account && !needRequestServer;
  const id = byAccount ? await idOf(account, request) : request.sessionId;
  if (!id) return missing(request);
  if (typeof id === 'object') return id;

  const result = needRequestServer || !isHere(id) ? await fetch(id, request) : DONE;
  if (!result || result === MISSING || result === STRANGER) return result;
  const { openAppMsgUrl, urltarget } = request;
  if (openAppMsgUrl) void store.action.additional.openUrl(openAppMsgUrl, { urltarget });
  if (openSession && counts()) show(id, request);
  return result;
}

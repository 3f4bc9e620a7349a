import { isUndefined, omitBy } from 'lodash-es';
import ondrel from 'ondrel';
import { codeOf, reasonOf } from '../../shared/answers/answer';
import { getText } from '../../shared/lang';
import { loginText, mainAction } from '../../shared/page';
import { getCurrTs } from '../../shared/shared-utils';
import type { SessionRecord } from '../../shared/types';
import { record, text } from '../../shared/values/read';
import { toast } from '../../shared/widgets/toast';
import { store } from '../store';
import { isStranger } from './contact-guard';
import { type Found, probes } from './probes';
import { type Asker, NO_CONTACT, type OpenResult, type SessionRequest } from './request';

const TIP_SECONDS = 3;
/** What the server answers for a conversation that it doesn't have. */
const NO_SESSION = 10000027;

export const DONE: OpenResult = { res: { err_code: '0' } };
export const MISSING: OpenResult = { res: { err_code: '-303', err_msg: '会话不存在！' } };
const STRANGER: OpenResult = {
  res: { err_code: String(NO_CONTACT), err_msg: '请先添加对方为联系人！' },
};

const unreached = (): OpenResult => ({
  res: {
    err_code: '-1',
    err_msg: getText('error.serverError', '连接服务器失败，请检查网络后重试'),
  },
});

export const missingText = () => getText('openSession.missing', '打开会话失败，目标会话不存在。');

function missing({ openSession = true }: SessionRequest, asker: Asker): OpenResult {
  if (openSession && asker.mayBeTold()) {
    toast.warning({ content: missingText(), duration: TIP_SECONDS });
  }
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
  isExternalUser: '',
  isOneCompany: '1',
  label: 0,
  groupStatus: '1',
  isIdleUser: false,
  groupType: false,
  isPublicGroup: false,
  ...omitBy(found, isUndefined),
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

/** The id of a conversation that can be opened without asking the server. */
export function idHere({
  sessionId,
  account,
  needRequestServer,
}: SessionRequest): string | undefined {
  if (needRequestServer) return undefined;
  const id = sessionId || (account && knownWith(account));
  return id && isHere(id) ? id : undefined;
}

/** The id of the person with the account, or why there is none to talk to. */
async function idOf(
  account: string,
  request: SessionRequest,
  asker: Asker,
): Promise<string | OpenResult> {
  const known = knownWith(account);
  if (known) return known;
  const found = await mainAction()?.search.searchUserByAccount(account);
  const uid = text(found?.uid);
  if (!uid) return found ? unreached() : missing(request, asker);
  return isStranger(request.data ?? {}, asker, request.needAddFriendErrMsg) ? STRANGER : uid;
}

/** Makes a conversation with a peer that exists. Answers nothing when the user was told or asked something. */
async function create(
  id: string,
  types: Iterable<string>,
  request: SessionRequest,
  asker: Asker,
): Promise<OpenResult | undefined> {
  for (const type of types) {
    const found = await probes.get(type)?.(id, request, asker);
    if (found === 'told') return undefined;
    if (found === 'unanswered') return unreached();
    if (!found) continue;
    if (isStranger(found, asker, request.needAddFriendErrMsg)) return STRANGER;
    if (asker.needsIt()) {
      store.action.session.update({ key: id, value: localSession(found, id) });
    }
    return DONE;
  }
  return missing(request, asker);
}

/** Asks the server for a conversation. If the server has none, makes one here. */
async function fetch(
  id: string,
  request: SessionRequest,
  asker: Asker,
): Promise<OpenResult | undefined> {
  const { type = ondrel.CONVERSATION_TYPE_SINGLE } = request;
  const answer = await store.action.session.getOnlySession({ sessionId: id, type });
  const code = codeOf(answer);
  if (code === NO_SESSION) return create(id, [type], request, asker);
  if (code !== 0) return { res: { err_code: String(code), err_msg: reasonOf(answer) } };
  const isClear = probes.has(text(record(answer.datas).conversation_type) ?? '');
  return isClear ? DONE : create(id, probes.keys(), request, asker);
}

interface Outcome {
  /** Absent if the user was already told why nothing opens, or asked something. */
  result?: OpenResult;
  /** The conversation to open. */
  id?: string;
}

/** Finds a conversation or makes it, and opens nothing. */
export async function find(request: SessionRequest, asker: Asker): Promise<Outcome> {
  const here = idHere(request);
  if (here) return { result: DONE, id: here };
  const { sessionId, account, needRequestServer } = request;
  const byAccount = !sessionId && account && !needRequestServer;
  const id = byAccount ? await idOf(account, request, asker) : sessionId;
  if (!id) return { result: missing(request, asker) };
  if (typeof id === 'object') return { result: id };
  const result = await fetch(id, request, asker);
  const canOpen = result && result !== MISSING && result !== STRANGER;
  return canOpen ? { result, id } : { result };
}

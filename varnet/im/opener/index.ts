import { front } from 'component-kit/front';
import { choosePlace, fromHere } from '../../shared/answers/here';
import type { StillCounts } from '../../shared/answers/latest';
import { getText } from '../../shared/lang';
import { bus, mainAction } from '../../shared/page';
import { store } from '../store';
import { DONE, find, idHere, MISSING, missingText } from './find';
import { isWriting } from './held-keys';
import { openJoinGroupModal } from './join-group';
import { type Asker, always, NOBODY, type OpenResult, type SessionRequest } from './request';
import { isOpening, Waiting } from './waiting';

export { openJoinGroupModal } from './join-group';
export type { OpenResult, SessionRequest } from './request';

function show(id: string, { serverId, _by, openAppMsgUrl, urltarget }: SessionRequest): void {
  const { session, additional } = store.action;
  if (openAppMsgUrl) void additional.openUrlBeside(openAppMsgUrl, { urltarget });
  if (_by === 'search') session.toppedSession(id);
  mainAction()?.msgTrain.setCurrConvClsId(null);
  mainAction()?.mainInfo.setCurrent2Msg();
  void session.goTo(id, serverId);
  bus()?.emit('scrollToSession', id);
}

/** What the pane says in place of a conversation that was opened and isn't in the store. */
function failureOf(id: string, name: string, request: SessionRequest, result?: OpenResult) {
  if (store.state.session.sessionInfo.has(id)) return undefined;
  const reason = result?.res.err_msg || getText('error.unknown', '未知错误');
  return {
    text: getText('openSession.failed', '打开“$0”失败($1)', [name || id, reason]),
    retry: () => void openOrCreateSession(request),
  };
}

/**
 * By default the caller needs the conversation only while the user stays. One that does more than
 * show it passes its own `needsIt`.
 */
const askerOf = (
  { _by, invite_uid }: SessionRequest,
  isHere: StillCounts,
  needsIt = isHere,
): Asker => ({
  needsIt,
  mayBeTold: needsIt,
  mayBeAsked: isHere,
  askToJoin(group) {
    if (isHere()) void openJoinGroupModal(group, open, _by, invite_uid);
  },
});

/** Opens a conversation that was chosen, unless the user has gone elsewhere until it is there. */
async function open(
  request: SessionRequest,
  isWanted: StillCounts,
): Promise<OpenResult | undefined> {
  front.leavePlace();
  const here = idHere(request);
  if (here) {
    show(here, request);
    return DONE;
  }
  const waiting = new Waiting(request, isWanted);
  const { result, id } = await find(request, askerOf(request, isWanted));
  if (!isWanted()) return result;
  if (id) {
    show(id, request);
    waiting.end(failureOf(id, waiting.name, request, result));
  } else waiting.stay(result === MISSING ? { text: missingText() } : undefined);
  return result;
}

/**
 * Opens a conversation, also one in which nobody has written yet. It opens even if the request for
 * it fails on its way: the next sync brings the rest.
 */
export async function openOrCreateSession(
  request: SessionRequest,
): Promise<OpenResult | undefined> {
  if (request.openSession ?? true) return open(request, choosePlace());
  const isStillHere = fromHere();
  const { result, id } = await find(request, askerOf(request, isStillHere, always));
  const { openAppMsgUrl, urltarget } = request;
  if (id && openAppMsgUrl && isStillHere()) {
    void store.action.additional.openUrlBeside(openAppMsgUrl, { urltarget });
  }
  return result;
}

/**
 * Makes sure that a conversation exists which the server has told of, without a word to the user.
 * If the server has none, one is made as long as `needsIt` says so.
 */
export async function prepareSession(
  request: Pick<SessionRequest, 'sessionId' | 'type'>,
  needsIt: StillCounts = always,
): Promise<OpenResult | undefined> {
  return (await find({ ...request, openSession: false }, { ...NOBODY, needsIt })).result;
}

/**
 * Opens a conversation that the user has made on another device, unless he is writing here: then it
 * only appears in the list.
 */
export function openByItself(request: SessionRequest): void {
  if (!isOpening() && !isWriting()) void openOrCreateSession(request);
}

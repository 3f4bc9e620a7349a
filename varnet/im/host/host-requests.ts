import type { Envelope } from '../../../host/channel';
import zxFuns from '../../shared/zx-funs';
import { accountActions } from './actions/account';
import { conversationActions } from './actions/conversations';
import { forwardActions } from './actions/forwarding';
import { navigationActions } from './actions/navigation';
import { departmentActions, pickerActions } from './actions/people';
import { pictureActions, textFinder } from './actions/pictures';
import { failed } from './answer';
import type { MessagingParts, PageActions, PageAnswer } from './parts';

/** What the host, and links of the client's own schemes, can ask of the page. */
export function pageActions(parts: MessagingParts): PageActions {
  const { openOrCreateSession, forwardMessage, chooseAny, openPictures } = parts;
  return {
    ...accountActions,
    ...navigationActions,
    ...departmentActions,
    ...textFinder,
    ...(openOrCreateSession && conversationActions(openOrCreateSession)),
    ...(forwardMessage && forwardActions(forwardMessage)),
    ...(chooseAny && pickerActions(chooseAny)),
    ...(openPictures && pictureActions(openPictures)),
  };
}

async function run(
  actions: PageActions,
  type: string,
  data: unknown,
): Promise<PageAnswer | undefined> {
  const action = Object.hasOwn(actions, type) ? actions[type] : undefined;
  if (!action) return failed(404, `"${type}" is not defined`);
  try {
    return await action(data);
  } catch (error) {
    // The host waits for an answer without end.
    console.error(`The host's request "${type}" failed`, error);
    return failed(-1, error instanceof Error ? error.message : String(error));
  }
}

export function answerHost(actions: PageActions): void {
  if (!zxFuns.bridgeEvtKey) return;
  zxFuns.receive(zxFuns.bridgeEvtKey, async ({ sender }, request: Envelope) => {
    sender.send(request.callbackId, await run(actions, request.type, request.data));
  });
}

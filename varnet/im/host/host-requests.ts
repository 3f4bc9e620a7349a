/*
 * Answers the host's requests by name from one merged table of actions. `answerHost` passes each
 * request to `run`, which awaits the action and turns an unknown name or an error into a failure.
 * The result goes back to the sender under the request's `callbackId`.
 */
import type { Envelope } from '../../../host/channel';
import zxFuns from '../../shared/host/zx-funs';
import { accountActions } from './actions/account';
import { conversationActions } from './actions/conversations';
import { forwardActions } from './actions/forwarding';
import { navigationActions } from './actions/navigation';
import { peopleActions } from './actions/people';
import { pictureActions } from './actions/pictures';
import { failed, type PageActions, type PageAnswer } from './answer';

/** What the host, and links of the client's own schemes, can ask of the page. */
export const pageActions: PageActions = {
  ...accountActions,
  ...navigationActions,
  ...conversationActions,
  ...peopleActions,
  ...forwardActions,
  ...pictureActions,
};

async function run(type: string, data: unknown): Promise<PageAnswer | undefined> {
  // Inherited names such as 'constructor' get 404 here and never reach a call.
  const action = Object.hasOwn(pageActions, type) ? pageActions[type] : undefined;
  if (!action) return failed(404, `"${type}" is not defined`);
  try {
    // The `await` belongs inside the `try`: a promise returned without it would reject past the
    // `catch`.
    return await action(data);
  } catch (error) {
    // The host waits for an answer without end.
    console.error(`The host's request "${type}" failed`, error);
    return failed(-1, error instanceof Error ? error.message : String(error));
  }
}

export function answerHost(): void {
  if (!zxFuns.bridgeEvtKey) return;
  zxFuns.receive(zxFuns.bridgeEvtKey, async ({ sender }, request: Envelope) => {
    sender.send(request.callbackId, await run(request.type, request.data));
  });
}

import ondrel from 'ondrel';
import { Latest } from '../../../shared/answers/latest';
import { loginText } from '../../../shared/page';
import { getCurrTs } from '../../../shared/shared-utils';
import { store } from '../../store';
import { appInfo } from './app';
import { groupInfo } from './group';
import { personInfo } from './person';
import type { InfoStep } from './step';

export { isRobot } from './person';

const FRESH_SECONDS = 60;

const STEPS: Readonly<Record<string, InfoStep>> = {
  [ondrel.CONVERSATION_TYPE_SINGLE]: personInfo,
  [ondrel.CONVERSATION_TYPE_GROUP]: groupInfo,
  [ondrel.CONVERSATION_TYPE_APP]: appInfo,
};

const answers = new Latest(() => loginText('uid'));

export const hasInfo = (type: string): boolean => Object.hasOwn(STEPS, type);

/** When the line last came back, in seconds. What the server told before may have changed without a word. */
let linkedAt = 0;

export const noteNewLine = (): void => {
  linkedAt = getCurrTs();
};

/** Asks whom a conversation is with, unless that was told within the last minute: `whenTold` hears of both. */
export async function refreshInfo(id: string, whenTold: () => void): Promise<void> {
  const session = store.state.session.sessionInfo.get(id);
  const step = session && STEPS[session.type];
  if (!step) return;
  const toldAt = (session.title && step.toldAt(id)) || 0;
  const oldest = Math.max(getCurrTs() - FRESH_SECONDS, linkedAt);
  if (toldAt > oldest) whenTold();
  else await step.ask(session, answers.join(), whenTold);
}

import type { Call } from './handler';
import { type Fields, text } from './wire/fields';
import { perUser } from './world/per-user';

/** What was answered to each message, and to each change of one, that a user has sent. */
const answersTo = perUser(() => new Map<string, Fields>());

/**
 * Does what a request asks. One that comes again, because its answer was lost on the way, isn't looked at a second
 * time: it gets the first answer, over whichever link it comes and whatever changed meanwhile. Clients give each
 * an id; `scope` tells what that counts for.
 */
export function once(call: Call, scope: string, input: Fields, run: () => Fields): Fields {
  const clientId = text(input.cli_msg_id);
  if (!clientId) return run();
  const answers = answersTo(call.world, call.me.uid);
  const key = `${scope}:${clientId}`;
  const answer = answers.get(key) ?? run();
  answers.set(key, answer);
  return answer;
}

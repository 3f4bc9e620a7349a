import type { Call, Endpoints } from '../handler';
import { passThrough } from '../notices';
import { text } from '../wire/fields';
import { badgesOf } from '../world/apps';
import { answeredBy, REQUESTS } from '../world/sample/approvals';
import { APPROVAL } from '../world/sample/apps';

const TODO = '14001';
const TODO_CHANGED = '140011';

/** Each request is answered once, on its page or its card, and then counts no more in the badge. */
export function answerRequest({ world, hub, me }: Call, request: string): void {
  const answered = answeredBy(world, me.uid);
  const isOpen = REQUESTS.some(([name]) => name === request) && !answered.includes(request);
  if (!isOpen) return;
  answered.push(request);
  const badges = badgesOf(world, me.uid);
  badges.set(APPROVAL, Math.max(0, (badges.get(APPROVAL) ?? 0) - 1));
  const datas = JSON.stringify({ app_id: APPROVAL });
  passThrough(hub, me.uid, TODO, { event: TODO_CHANGED, datas });
}

export const endpoints: Endpoints = {
  /** For the page of the approvals: with a request, that one is answered first. */
  'workbench/answered': (input, call) => {
    answerRequest(call, text(input.request));
    return { datas: answeredBy(call.world, call.me.uid) };
  },
};

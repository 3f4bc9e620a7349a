import { mainAction } from '../../../shared/page';
import { getCurrTs } from '../../../shared/shared-utils';
import type { States } from '../states';

const LIGHTS = ['follow', 'at', 'emoji'] as const;

/** Keeps the shortcuts above the list lit while a conversation has something for them. */
export function trainLights({ session: state }: Pick<States, 'session'>) {
  let timer: ReturnType<typeof setTimeout> | undefined;

  function checkMsgtrainFollowAndEmojiState(): void {
    clearTimeout(timer);
    timer = undefined;
    const flags = state.sessionList.map(({ id }) => state.sessionInfo.get(id)?.flags);
    for (const light of LIGHTS) {
      const active = flags.some((one) => Number(one?.[light]) > 0);
      const looked = active ? {} : { clickTs: getCurrTs() };
      mainAction()?.msgTrain.setItemByKey(light, { active, ...looked });
    }
  }

  return {
    checkMsgtrainFollowAndEmojiState,
    /** A burst of messages touches hundreds of conversations, and one look at all of them is enough. */
    checkSoon(): void {
      timer ??= setTimeout(checkMsgtrainFollowAndEmojiState);
    },
  };
}

export type TrainLights = ReturnType<typeof trainLights>;

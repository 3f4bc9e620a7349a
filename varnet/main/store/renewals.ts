import { overdue } from '../../shared/answers/overdue';
import type { Rec } from '../../shared/values/read';
import type { MainInfoAction } from './main-info';
import type { MsgTrainAction } from './msg-train';
import type { UserInfoAction } from './user-info';

interface Neighbours {
  userInfo: UserInfoAction;
  msgTrain: MsgTrainAction;
  mainInfo: MainInfoAction;
}

/** What the client keeps for the day. The user may change it at his other devices while the line is broken. */
export function renewals({ userInfo, msgTrain, mainInfo }: Neighbours) {
  const parts = {
    organisation: mainInfo.configRenewal,
    sensitiveWords: mainInfo.wordsRenewal,
    aliases: userInfo.aliasRenewal,
    follows: msgTrain.followRenewal,
    /** Classes, folded groups, and which shortcuts there are, with what they lead to. */
    confs: msgTrain.confRenewal,
    quickReplies: msgTrain.quickReplyRenewal,
    badges: mainInfo.badgeRenewal,
  };
  const all = Object.values(parts);

  return {
    /** Call this when the line is back: renews everything. */
    begin: (): void => {
      for (const part of all) part.soon();
      overdue.onReconnect();
    },

    /** Call this when the user has logged out: renews nothing more. */
    end: (): void => {
      for (const part of all) part.stop();
      overdue.clear();
    },

    /** Call this at the login, or when the user opens a part: waits for the newest, or what came instead. */
    now: (part: keyof typeof parts): Promise<Rec> => parts[part].now(),

    /** Call this before something that is done with the newest, or with what is here if that doesn't come soon. */
    inTime: (part: keyof typeof parts): Promise<void> => parts[part].inTime(),

    /** Call this while the user sees a part. Returns a function that ends it. */
    show: (part: keyof typeof parts): (() => void) => parts[part].show(),
  };
}

export type Renewals = ReturnType<typeof renewals>;

import { renewal } from '../../shared/answers/renewal';
import type { MainInfoAction } from './main-info';
import type { MsgTrainAction } from './msg-train';
import type { UserInfoAction } from './user-info';

interface Neighbours {
  userInfo: UserInfoAction;
  msgTrain: MsgTrainAction;
  mainInfo: MainInfoAction;
}

/** What the user may have changed at his other devices while the line was broken. */
export function renewals({ userInfo, msgTrain, mainInfo }: Neighbours) {
  async function askForBadges(): Promise<boolean> {
    const badged = mainInfo.state.centerNavs.filter((nav) => nav.showBadge && nav.app_id);
    await mainInfo.getAppsBadge(badged.map(({ key }) => key));
    return true;
  }

  const parts = {
    aliases: userInfo.aliasRenewal,
    follows: msgTrain.followRenewal,
    /** Classes, folded groups, and which shortcuts there are, with what they lead to. */
    confs: msgTrain.confRenewal,
    quickReplies: msgTrain.quickReplyRenewal,
    badges: renewal(askForBadges, { isInView: true }),
  };
  const all = Object.values(parts);

  return {
    /** The line is back. */
    begin: (): void => {
      for (const part of all) part.soon();
    },

    /** The user has gone: nothing more is asked for. */
    end: (): void => {
      for (const part of all) part.stop();
    },

    /** The user opens it. */
    now: (part: keyof typeof parts): Promise<boolean> => parts[part].now(),

    /** The user sees it, until the result is called. */
    show: (part: keyof typeof parts): (() => void) => parts[part].show(),
  };
}

export type Renewals = ReturnType<typeof renewals>;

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
    /** Call this when the line is back: renews everything. */
    begin: (): void => {
      for (const part of all) part.soon();
    },

    /** Call this when the user has logged out: renews nothing more. */
    end: (): void => {
      for (const part of all) part.stop();
    },

    /** Call this when the user opens a part: waits until it is renewed. */
    now: (part: keyof typeof parts): Promise<boolean> => parts[part].now(),

    /** Call this while the user sees a part. Returns a function that ends it. */
    show: (part: keyof typeof parts): (() => void) => parts[part].show(),
  };
}

export type Renewals = ReturnType<typeof renewals>;

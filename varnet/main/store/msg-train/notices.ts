/*
 * Listens to three kinds of push and passes their content on to the settings, the followed users
 * and the entries put aside. initMsgTrain is meant to run after a login: it also requests the
 * settings and the list of followed users, while stopListening ends the listening.
 */
import { afterList } from '../../../shared/answers/after-list';
import { type Rec, record, text } from '../../../shared/values/read';
import { io } from '../../io';
import { type CloudConfActions, cloudConfs } from './cloud-confs';
import type { DealLaterActions } from './deal-later';
import type { Follows } from './follows';
import type { Shortcuts } from './shortcuts';

const FOLLOWED = '110011';
const LATER_CHANGED = '131011';

interface Neighbours {
  confs: CloudConfActions;
  follows: Follows;
  later: DealLaterActions;
}

const contentOf = (push: Rec): Rec => record(record(push.push_msg).content);

/** Follows what the user does at his other devices. */
export function notices(items: Shortcuts, { confs, follows, later }: Neighbours) {
  const { ToMsgTrainNotice, ToSetFollowNotice, ToDealLaterNotice } = io.user;

  const stopListening = (): void => {
    for (const notice of [ToMsgTrainNotice, ToSetFollowNotice, ToDealLaterNotice]) notice.offAll();
  };

  return {
    stopListening,

    initMsgTrain: (): void => {
      // Listeners add up, so without this a second login would handle every push twice.
      stopListening();
      void confs.getCloudConfs();
      ToMsgTrainNotice.on((push) => {
        const changed = cloudConfs(contentOf(push).datas);
        if (changed.length > 0) confs.hearOfConfs(changed);
      });
      ToSetFollowNotice.on((push) => {
        const { event: kind, datas } = contentOf(push);
        const { uid, cid } = record(datas);
        if (!kind || !uid) return;
        follows.updateFollowList(text(kind) === FOLLOWED, String(uid), text(cid) ?? '');
      });
      ToDealLaterNotice.on((push) => {
        const { event: kind, datas } = contentOf(push);
        if (text(kind) !== LATER_CHANGED) return;
        // The number comes first because the text '0' is truthy: '2' lights the item, while '0' or
        // a missing count puts it out.
        later.lightTodo(Boolean(Number(record(datas).undo)));
        if (items.isOpen('todo')) void later.getDealLaterList();
      });
      afterList(follows.followRenewal.now);
    },
  };
}

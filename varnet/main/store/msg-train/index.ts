/*
 * Builds each duty over the shared state, hands it the others that it works with, and merges what
 * they return into one flat object. The order of the constants follows these needs: `items` comes
 * first, `classes` before `confs`, and `notices` after the duties that it passes news to.
 * `destroy` resets the shared state and stops listening. It runs once while building, and again on
 * logout together with the user's stored settings.
 */
import { action } from 'mobx';
import { main } from '../../../shared/page/event-names';
import { event } from '../../event/bus';
import type { StoreState } from '..';
import { cloudConfActions } from './cloud-confs';
import { classEditing, convClasses } from './conv-classes';
import { dealLaterActions } from './deal-later';
import { emojiReplies } from './emoji-replies';
import { foldedGroups } from './folded-groups';
import { followedMessages } from './followed-messages';
import { follows } from './follows';
import { mentions } from './mentions';
import { notices } from './notices';
import { openItem } from './open-item';
import { quickReplies } from './quick-replies';
import { readMarks } from './read-marks';
import { shortcuts } from './shortcuts';

export { MsgTrainState } from './state';

/** All that changes `MsgTrainState`. A duty is a file here and a line below. */
export function msgTrainActions(states: Pick<StoreState, 'msgTrain' | 'loginInfo'>) {
  const state = states.msgTrain;
  const { loginInfo } = states.loginInfo;
  const items = shortcuts(state, loginInfo);
  const atItem = mentions(items, loginInfo);
  const emoji = emojiReplies(items, loginInfo);
  const messages = followedMessages(items, loginInfo);
  const later = dealLaterActions(items, loginInfo);
  const people = follows(state, loginInfo, { items, messages });
  const classes = convClasses(state);
  const confs = cloudConfActions(state, loginInfo, {
    items,
    classes,
    refresh: {
      at: () => atItem.atItemUpdate(),
      follow: messages.followItemUpdate,
      todo: later.todoItemUpdate,
      // Wrapped so that nothing the caller passes can arrive as `given`, which would replace the
      // request.
      emoji: () => emoji.emojiItemUpdate(),
    },
  });
  const { stopListening, initMsgTrain } = notices(items, { confs, follows: people, later });

  // Leaves folded groups and quick replies alone. Only `forgetUser` drops those.
  const destroy = action('销毁重置数据', (): void => {
    items.resetItems();
    classes.resetClasses();
    state.currItemKey = '';
    state.followUsers.clear();
    stopListening();
  });
  // Must stay below the constants that it uses, `stopListening` among them, as calling it earlier
  // would throw.
  destroy();

  // The next user of this machine must neither see nor save this user's settings.
  const forgetUser = action((): void => {
    destroy();
    // Without a `group`, the next change of folded groups has to read the stored list before it
    // writes.
    state.foldConv = { curr: null, md5: '', value: {} };
    state.quickReplyConf = { key: '', md5: '', value: {} };
    state.currQuickReplyClsId = '1';
  });
  event.on(main.logout, forgetUser);

  const { getItemByKey, getItemList, setItemByKey } = items;
  // All duties share one set of names here: if two return the same name, the later spread silently
  // wins.
  return {
    state,
    loginInfo,
    destroy,
    initMsgTrain,
    getItemByKey,
    getItemList,
    setItemByKey,
    ...openItem(state, items, {
      at: () => atItem.atItemUpdate(),
      // Opening needs the messages themselves, while `refresh` above asks only whether to light
      // the shortcut.
      follow: () => messages.getFollowMsgList(),
      todo: () => later.getDealLaterList(),
      emoji: () => emoji.emojiItemUpdate(),
    }),
    ...atItem,
    ...emoji,
    ...messages,
    ...later,
    ...people,
    ...classes,
    ...classEditing(state, classes, confs),
    ...confs,
    ...foldedGroups(state, confs),
    ...quickReplies(state, loginInfo, confs),
    ...readMarks(items, { mentions: atItem, followed: messages }),
  };
}

export type MsgTrainAction = ReturnType<typeof msgTrainActions>;

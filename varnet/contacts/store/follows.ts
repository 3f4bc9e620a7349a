/*
 * Keeps followList in step with the people whom the user follows. getFollowUsers loads their
 * records and sets up a reaction that loads again when the ids change or a record becomes known;
 * stopFollowing ends both.
 */
import { action, reaction, runInAction } from 'mobx';
import { Latest } from '../../shared/answers/latest';
import { loginText, mainAction, mainState } from '../../shared/page';
import type { ContactsState } from './states';

const followed = (): string[] => [...(mainState()?.msgTrain.followUsers.keys() ?? [])];

/** People whom the user follows, kept as he adds and drops them. */
export function follows(state: ContactsState) {
  const newest = new Latest(() => loginText('uid'));
  let stop: (() => void) | undefined;

  async function load(): Promise<void> {
    const counts = newest.start();
    const getUserData = mainAction()?.userInfo.getUserData;
    // Promise.all keeps the order of the ids. People without a record are left out below.
    const users = await Promise.all(followed().map((uid) => getUserData?.(uid)));
    if (!counts()) return;
    runInAction(() => {
      state.followList = users.flatMap((user) => (user?.uid ? [user] : []));
    });
  }

  return {
    getFollowUsers: action('获取特别关注名单', (): Promise<void> => {
      // Somebody whose look-up has failed is known later.
      const isKnown = (uid: string) => mainState()?.userInfo.userInfo.has(uid);
      // `??=` keeps it at one reaction however often this is called. The joined text is compared
      // by value: 'a true,b false' turning into 'a true,b true' starts a load, an equal text
      // doesn't.
      stop ??= reaction(
        () =>
          followed()
            .map((uid) => `${uid} ${isKnown(uid)}`)
            .join(),
        load,
      );
      return load();
    }),

    stopFollowing(): void {
      stop?.();
      stop = undefined;
      newest.stop();
    },
  };
}

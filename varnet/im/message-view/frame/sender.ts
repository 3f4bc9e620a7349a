import { isEqual } from 'lodash-es';
import { computed } from 'mobx';
import ondrel from 'ondrel';
import { useEffect, useMemo, useState } from 'react';
import { useLatest } from '../../../shared/answers/latest';
import { mainAction, mainState } from '../../../shared/page';
import type { UserRecord } from '../../../shared/types';
import { store } from '../../store';
import { isBorrowed } from '../../store/borrowed';
import type { MessageData } from '../item';

interface Sender {
  uid: string;
  isApp: boolean;
  name?: string;
  avatar?: string;
  avatarUrl?: string;
}

type Named = Pick<Sender, 'name' | 'avatar'>;

const USER_SCENE = 'contacts_ferrow';

/** The sender as the client knows it now. Anybody can write another name and picture into his messages. */
function known(uid: string, written: Named): Sender | undefined {
  const user = mainState()?.userInfo.userInfo.get(uid);
  if (user) return ofUser(uid, user, written);
  const session = store.state.session.sessionInfo.get(uid);
  if (session) {
    const isApp = session.type === ondrel.CONVERSATION_TYPE_APP;
    const { title, avatar, avatarUrl } = session;
    return { uid, isApp, name: title, avatar: avatar || written.avatar, avatarUrl };
  }
  const app = store.state.app.appInfo.get(uid);
  return app && { uid, isApp: true, name: app.name, avatar: app.avatar, avatarUrl: app.url };
}

const ofUser = (uid: string, user: Partial<UserRecord>, written: Named): Sender => ({
  uid,
  isApp: false,
  name: user.name || written.name,
  avatar: user.avatar ?? written.avatar,
  avatarUrl: user.avatarUrl,
});

/**
 * The sender to show. Follows the one person's record, so that a new message doesn't redraw all
 * others.
 */
export function useSender({ fromId, msg: { u } }: MessageData): Sender {
  const { appid = '', n: name, a: avatar } = u ?? {};
  const uid = fromId || u?.uid || appid;
  const latest = useLatest();
  const [found, setFound] = useState<Partial<UserRecord>>();
  const sender = useMemo(
    () => computed(() => known(uid, { name, avatar }), { equals: isEqual }),
    [uid, name, avatar],
  ).get();
  const isUnknown = !sender && uid !== '' && uid !== appid;
  useEffect(() => {
    const answer = isUnknown && mainAction()?.userInfo.getUserData(uid, USER_SCENE);
    // People whom the server doesn't know are shown by the name in their message.
    if (answer) latest.use(answer, (user = {}) => setFound(user));
  }, [isUnknown, uid, latest]);
  if (sender) return sender;
  if (found) return ofUser(uid, found, { name, avatar });
  const isApp = uid !== '' && uid === appid;
  return { uid, isApp, name: !isApp && isBorrowed({ uid, n: name }) ? '' : name, avatar };
}

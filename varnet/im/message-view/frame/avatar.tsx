import { classNames } from 'component-kit/class-names';
import { isEqual } from 'lodash-es';
import { computed } from 'mobx';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { type MouseEvent, useEffect, useMemo, useRef, useState } from 'react';
import { im, main } from '../../../shared/event-names';
import { useLatest } from '../../../shared/latest';
import { bus, mainAction, mainState } from '../../../shared/page';
import { text } from '../../../shared/read';
import type { UserRecord } from '../../../shared/types';
import { UserAvatar } from '../../../shared/user-avatar';
import { store } from '../../store';
import type { MessageData } from '../item';

interface Sender {
  uid: string;
  isApp: boolean;
  name?: string;
  avatar?: string;
  avatarUrl?: string;
}

type Named = Pick<Sender, 'name' | 'avatar'>;

/** A double click does something else. */
const CLICK_MS = 300;

const USER_SCENE = 'contacts_ferrow';

/** The sender as the client knows it now, which may be newer than what the message says. */
function known(uid: string, { name, avatar }: Named): Sender | undefined {
  const session = store.state.session.sessionInfo.get(uid);
  if (session) {
    const isApp = session.type === ondrel.CONVERSATION_TYPE_APP;
    const { title, avatarUrl } = session;
    return { uid, isApp, name: title, avatar: session.avatar || avatar, avatarUrl };
  }
  const user = mainState()?.userInfo.userInfo.get(uid);
  if (user) return ofUser(uid, user, { name, avatar });
  const app = store.state.app.appInfo.get(uid);
  return app && { uid, isApp: true, name: app.name, avatar: app.avatar, avatarUrl: app.url };
}

const ofUser = (uid: string, user: Partial<UserRecord>, { name, avatar }: Named): Sender => ({
  uid,
  isApp: false,
  name: user.name || name,
  avatar: user.avatar || avatar,
  avatarUrl: user.avatarUrl,
});

/** Redrawn when the sender changes, and not with each message of the conversation that bears the same id. */
function useSender({ fromId, msg: { u } }: MessageData): Sender {
  const appId = text(u?.appid);
  const uid = fromId || u?.uid || appId || '';
  const [name, avatar] = [text(u?.n), text(u?.a)];
  const latest = useLatest();
  const [found, setFound] = useState<Partial<UserRecord>>();
  const sender = useMemo(
    () => computed(() => known(uid, { name, avatar }), { equals: isEqual }),
    [uid, name, avatar],
  ).get();
  const isUnknown = !sender && uid !== '' && uid !== appId;
  useEffect(() => {
    const answer = isUnknown && mainAction()?.userInfo.getUserData(uid, USER_SCENE);
    if (answer) latest.use(answer, setFound);
  }, [isUnknown, uid, latest]);
  if (sender) return sender;
  if (found) return ofUser(uid, found, { name, avatar });
  return { uid, isApp: uid !== '' && uid === appId, name, avatar };
}

/** A click shows the person, a double click opens the conversation with that person. */
function usePersonClicks(uid: string) {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const onClick = ({ detail }: MouseEvent) => {
    clearTimeout(timer.current);
    if (detail > 1) return;
    timer.current = setTimeout(() => bus()?.emit(main.personalInfo, { uid }), CLICK_MS);
  };
  const onDoubleClick = () => {
    clearTimeout(timer.current);
    bus()?.emit(im.createSession, { type: '1', sessionId: uid, _by: 'search' });
  };
  return { onClick, onDoubleClick };
}

/** Whose message it is. */
export const MessageAvatar = observer(function MessageAvatar({ data }: { data: MessageData }) {
  const { uid, isApp, name, avatar, avatarUrl } = useSender(data);
  const clicks = usePersonClicks(uid);
  const isPerson = !isApp && uid !== '';
  const isFollow = mainState()?.msgTrain.followUsers.has(uid);
  return (
    // Out of the tab order: with one stop for each message nobody would reach the editor.
    <div
      className={classNames('avatar', !isPerson && 'def-avatar')}
      {...(isPerson && { role: 'button', tabIndex: -1, ...clicks })}
    >
      <UserAvatar
        uid={uid}
        name={name}
        avatar={avatar}
        isFollow={isFollow}
        url={avatarUrl}
        type={isApp ? ondrel.CONVERSATION_TYPE_APP : ondrel.CONVERSATION_TYPE_SINGLE}
      />
    </div>
  );
});

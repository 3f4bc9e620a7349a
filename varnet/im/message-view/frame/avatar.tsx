import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { type MouseEvent, useEffect, useRef } from 'react';
import { bus, mainState } from '../../../shared/page';
import { im, main } from '../../../shared/page/event-names';
import { UserAvatar } from '../../../shared/widgets/user-avatar';
import type { MessageData } from '../item';
import { useSender } from './sender';

/** A double click does something else. */
const CLICK_MS = 300;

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

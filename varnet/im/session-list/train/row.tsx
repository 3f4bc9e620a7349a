import { debounce } from 'lodash-es';
import { observer } from 'mobx-react';
import type { MouseEvent, ReactNode } from 'react';
import { getText } from '../../../shared/lang';
import { decodeHTML } from '../../../shared/messages';
import { bus } from '../../../shared/page';
import { im } from '../../../shared/page/event-names';
import { nameOf } from '../../../shared/records';
import { dateFormat } from '../../../shared/shared-utils';
import { Guard } from '../../../shared/widgets/guard';
import { type RightMenuItem, RightMenus } from '../../../shared/widgets/right-menus';
import { UserAvatar } from '../../../shared/widgets/user-avatar';

interface Place {
  type: string;
  sessionId: string;
  /** The message to go to. */
  serverId?: string;
}

const REPEATED_MS = 300;

/**
 * Ignores the second click of a double click. The first acts at once: later, the user may have
 * opened something else.
 */
const act = debounce((action: () => void) => action(), REPEATED_MS, {
  leading: true,
  trailing: false,
});

const goTo = ({ type, sessionId, serverId }: Place): void =>
  bus()?.emit(im.createSession, { type, sessionId, serverId });

export const timeOf = (seconds: unknown, mode?: 0 | 2): string =>
  dateFormat((Number(seconds) || 0) * 1000, mode);

interface RowProps {
  place: Place;
  isUnread?: boolean;
  /** The conversation's name, if it isn't the chat with the sender. */
  from?: string;
  menu?: () => RightMenuItem[][];
  onOpen?(): void;
  children: ReactNode;
}

/** A message in a panel: a click goes to where it was written. */
export function TrainRow({ place, isUnread, from, menu, onOpen, children }: RowProps) {
  const showMenu = (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
    if (menu) RightMenus.show({ top: event.clientY, left: event.clientX, list: menu() });
  };
  const open = () =>
    act(() => {
      goTo(place);
      onOpen?.();
    });
  return (
    <li className={isUnread ? 'is-unread' : undefined}>
      <button type="button" onClick={open} onContextMenu={showMenu}>
        <Guard of={children}>{children}</Guard>
        {from && (
          <small className="one-line">
            {getText('msgTrain.from', '来自：')}
            {from}
          </small>
        )}
      </button>
    </li>
  );
}

interface SenderProps {
  uid?: string;
  name?: string;
  avatar?: string;
  time: ReactNode;
  /** Stands between the name and the time. */
  mark?: ReactNode;
  text?: string;
}

/** Who wrote what, and when. */
export const Sender = observer(function Sender(props: SenderProps) {
  const { uid, avatar, time, mark, text = '' } = props;
  const name = nameOf(uid, props.name);
  return (
    <>
      <UserAvatar uid={uid} name={name} avatar={avatar} type="1" />
      <div className="train-name">
        <span className="one-line">{name}</span>
        {mark}
        {time}
      </div>
      <p title={decodeHTML(text)}>{decodeHTML(text)}</p>
    </>
  );
});

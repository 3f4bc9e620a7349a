/*
 * Lists in a dialog who has seen a message and who hasn't, in two tabs, or only the latter when
 * showReadList is false. The caller brings both lists in their final order, and sets loading until
 * they have arrived. ReadListTab hands its list to Windowed, which draws a ReadListUser for each
 * row in sight. A row takes its name from the entry or the group's members, and asks for the
 * user's data when neither these nor the user records know the person.
 */
import './read-list.css';
import { Loading, Modal } from 'component-kit';
import { Windowed } from 'component-kit/windowed';
import { observer } from 'mobx-react';
import { useEffect, useState } from 'react';
import { useLatest } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { withNote } from '../../../shared/lang/punctuation';
import { bus, mainAction, mainState } from '../../../shared/page';
import { main } from '../../../shared/page/event-names';
import { nameOf } from '../../../shared/records';
import { text } from '../../../shared/values/read';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { TabPane, Tabs } from '../../../shared/widgets/tabs';
import { UserAvatar } from '../../../shared/widgets/user-avatar';
import { store } from '../../store';
import type { ReadListEntry } from './readers';

interface ReadListPanelProps {
  loading?: boolean;
  onClose(): void;
  readList: readonly ReadListEntry[];
  readTitle: string;
  unreadList: readonly ReadListEntry[];
  unreadTitle: string;
  /** Whether those who have read the message are listed, too. */
  showReadList?: boolean;
}

/** As high as a row of the list. */
const ROW_PX = 52;
/**
 * Stands outside the component so that Windowed is given the same function at each render.
 */
const heightOf = () => ROW_PX;

/** The name and picture that a person has in the open group. */
function memberOf(uid: string): Pick<ReadListEntry, 'name' | 'avatar'> {
  const { session, group } = store.state;
  const members = group.groupMembers.get(session.current ?? '');
  // The store may hold no array for this group. Name and avatar are then undefined, as for
  // somebody who isn't a member, and the row turns to the user records.
  const member = Array.isArray(members) ? members.find((one) => one.uid === uid) : undefined;
  return { name: text(member?.name), avatar: text(member?.avatar) };
}

const ReadListUser = observer(function ReadListUser({ entry }: { entry: ReadListEntry }) {
  const { uid, isAt, isFollow } = entry;
  // The name decides for the picture, too: an entry with a name is used whole, and the members
  // aren't searched. Entries made by inOrderOfInterest have no name and go to memberOf.
  const { name, avatar } = entry.name ? entry : memberOf(uid);
  const user = mainState()?.userInfo.userInfo.get(uid);
  const isUnknown = !name && !user;
  // Only the first value counts, so just a row that begins unknown shows the placeholder.
  const [isAsking, setAsking] = useState(isUnknown);
  const latest = useLatest();
  useEffect(() => {
    const answer = isUnknown && mainAction()?.userInfo.getUserData(uid);
    // What the answer holds doesn't matter here: even if the person stays unknown, the placeholder
    // goes and the row is drawn with what nameOf gives, or '-'.
    if (answer) latest.use(answer, () => setAsking(false));
  }, [isUnknown, uid, latest]);
  // Ends as soon as one of the two is false: a name or user has turned up, or the question has
  // been answered.
  if (isUnknown && isAsking) {
    return (
      <div className="is-loading">
        <i />
        <b />
      </div>
    );
  }
  const shown = nameOf(uid, name) || '-';
  const open = () => bus()?.emit(main.personalInfo, { uid });
  // The picture in the user records is preferred to that of the entry or group.
  return (
    <button type="button" onClick={open}>
      <UserAvatar uid={uid} name={shown} avatar={user?.avatar || avatar} type="1" />
      <span className="one-line">{shown}</span>
      {isAt && <SvgIcon type="iconat" title={getText('messagePage.status.at', '我@的人')} />}
      {isFollow && (
        <SvgIcon
          type="iconstar"
          className="star"
          title={getText('messagePage.status.follow', '特别关注的人')}
        />
      )}
    </button>
  );
});

interface ReadListTabProps {
  title: string;
  list: readonly ReadListEntry[];
}

/** Hundreds of people: only those in sight are drawn, and asked for. */
function ReadListTab({ title, list }: ReadListTabProps) {
  if (list.length === 0) {
    // The title becomes part of the sentence: 未读 gives 没有未读人员.
    const none = getText('messagePage.status.nobody', '没有$0人员', [title]);
    return <p className="read-none">{none}</p>;
  }
  // Only some rows exist in the page at a time, so each states its true place for screen readers:
  // index 2 in a list of 200 is number 3 of 200.
  return (
    <Windowed
      className="read-list clearfix"
      role="list"
      rows={list}
      heightOf={heightOf}
      draw={(entry, index) => (
        <li key={entry.uid} aria-posinset={index + 1} aria-setsize={list.length}>
          <ReadListUser entry={entry} />
        </li>
      )}
    />
  );
}

/**
 * The count belongs to the tab's label alone. ReadListTab gets the bare title, since it builds a
 * sentence from it.
 */
const titled = ({ title, list }: ReadListTabProps): string => withNote(title, list.length);

/** Who has seen a message, and who hasn't. */
export function ReadListPanel(props: ReadListPanelProps) {
  const { loading = false, onClose, showReadList = true } = props;
  const unread = { title: props.unreadTitle, list: props.unreadList };
  const read = { title: props.readTitle, list: props.readList };
  // The dialog is visible for as long as it is rendered, so onClose must make the caller stop
  // rendering it.
  return (
    <Modal
      visible
      className="read-panel"
      title={getText('messagePage.status.title', '消息接收列表')}
      btn={null}
      onClickKey={(key) => {
        // Modal reports clicks by key; keys other than '-1' are ignored.
        if (key === '-1') onClose();
      }}
    >
      {loading && <Loading />}
      {!loading && !showReadList && <ReadListTab {...unread} />}
      {!loading && showReadList && (
        <Tabs>
          <TabPane title={titled(unread)}>
            <ReadListTab {...unread} />
          </TabPane>
          <TabPane title={titled(read)}>
            <ReadListTab {...read} />
          </TabPane>
        </Tabs>
      )}
    </Modal>
  );
}

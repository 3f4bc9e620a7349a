/*
 * Opens a picker and resolves with the participants the user has chosen, or with null if he closes
 * it. The tree on offer comes from the given users and the recent single chats, while users who
 * are ticked beforehand go into the selection as entries that can't be deleted. Chosen entries are
 * turned into new participants on the way out. Both kinds of answer pass through one function,
 * which removes the layer and then resolves the promise.
 */
import type { PickerItem, SelectionEntry } from 'component-kit';
import { useStable } from 'component-kit/use-stable';
import { useEffect, useState } from 'react';
import clientIdentity from '../../../shared/app-config';
import { getText } from '../../../shared/lang';
import { markExternalUsers } from '../../../shared/records';
import { list, record } from '../../../shared/values/read';
import {
  type DialogProps,
  no,
  openPicker,
  PickerFrame,
  stayInside,
  yes,
} from '../../pickers/frame';
import { recentNode } from '../../pickers/roots';
import { store } from '../../store';
import type { Participant } from '../../store/meetings';
import { CONFERENCE_TYPE_PART, USER_STATUS_CONNECTION } from '../../store/meetings/constants';
import { selectUserCloseEvent } from '../../store/meetings/events';
import { showErrorMsg } from '../../store/meetings/talk';
import type { ParticipantQuestion } from '../control/screens';
import { mostParticipants } from './limit';

type Given = NonNullable<ParticipantQuestion['users']>[number];

/**
 * `checked` is cleared because the spread would carry it into the tree; `fixed` reads it from the
 * user instead. Who has neither `inviter_info` nor an entry in `corp_list` counts as a robot, and
 * `peopleAmong` filters by that.
 */
const itemOf = (user: Given): PickerItem => ({
  ...user,
  key: user.uid,
  avatar: user.avatar_url,
  avatarId: user.avatar,
  checked: undefined,
  isRobot: !user.inviter_info && list(record(user).corp_list).length === 0,
});

/** The people among the entries: robots can't take part. */
const peopleAmong = (users: PickerItem[]): PickerItem[] =>
  markExternalUsers({ users, extDisable: false, filterRobot: true });

/** The members of the group that meets: ticked all at once, they still are chosen one by one. */
function membersNode(users: readonly Given[]): PickerItem {
  // Filtered before counting, so the number in the name fits the list: five members with one robot
  // among them show as 4.
  const children = peopleAmong(users.map(itemOf));
  return {
    key: 'groupUsers',
    name: `${getText('conference.groupMembers', '群成员')} (${children.length})`,
    icon: 'group',
    expand: true,
    isCheckedShow: true,
    isSelected: false,
    childrenNumber: children.length,
    children,
  };
}

function treeOf({ isCreate, users = [] }: ParticipantQuestion): PickerItem[] {
  // The given users are offered only when a meeting is created. When people are added, the tree
  // holds recent chats alone, and the given users matter just for the fixed entries.
  const children = peopleAmong(store.computed.session.recentSingleSessions);
  const recent = recentNode('single', { children });
  return isCreate ? [membersNode(users), ...recent] : recent;
}

/** The entries of people who can't be removed. */
const fixed = (users: readonly Given[]): SelectionEntry[] =>
  users
    .filter(({ checked }) => checked)
    .map(({ uid, name, avatar_url, avatar }) => ({
      key: uid,
      name: name || uid,
      avatar: avatar_url,
      avatarId: avatar,
      isDel: false,
      path: [{ itemType: 'user' }],
    }));

/**
 * Everybody starts with the status of being connected, with devices off and without room or stream
 * ids. If the entry has no picture of its own, that of the first step of its path is used.
 */
const participantOf = ({ key, name, avatar, path }: SelectionEntry): Participant => ({
  uid: key,
  name: name ?? '',
  avatar_url: avatar || path?.[0]?.avatar || '',
  room_id: '',
  stream_id: '',
  screen_stream_id: '',
  status: USER_STATUS_CONNECTION,
  camera: '0',
  mic: '0',
  screen: '0',
  type: CONFERENCE_TYPE_PART,
  dev_type: clientIdentity.dev_type,
});

interface ChooserProps extends DialogProps {
  question: ParticipantQuestion;
  onAnswer(chosen: readonly Participant[] | null): void;
}

function Chooser({ layer, question, onAnswer }: ChooserProps) {
  const { isCreate = false, users = [], title } = question;
  // No entry is needed to open the picker, so the button waits for the first change of the
  // selection: two entries when creating, one otherwise.
  const [enterDisabled, setEnterDisabled] = useState(true);
  // Tree, fixed entries and limit are worked out once, so that a change in the store doesn't
  // rebuild the list while the user is choosing.
  const [tree] = useState(() => treeOf(question));
  const [selectedList] = useState(() => fixed(users));
  const [max] = useState(mostParticipants);
  const close = useStable(() => onAnswer(null));
  // Closing from outside counts as closing by the user, and answers null. The listener has to go
  // with the component, or it would answer for a picker that is gone.
  useEffect(() => {
    selectUserCloseEvent.on(close);
    return () => selectUserCloseEvent.off(close);
  }, [close]);

  return (
    <PickerFrame
      layer={layer}
      tree={tree}
      selectedList={selectedList}
      max={max}
      name="ChooseConferenceUsers"
      className="panel-create-group cfc-select-users"
      title={title ?? getText('conference.selectTitle', '选择参会人员')}
      onExceedMax={getText('conference.max', '最多选取{num}人', { num: max })}
      robotDisable
      zIndex="7000"
      bottomBtn={[yes({ disabled: enterDisabled }), no()]}
      onSelectedChange={({ list }) => setEnterDisabled(list.length < (isCreate ? 2 : 1))}
      onClose={close}
      onMouseDown={stayInside}
      onYes={(chosen) => {
        // Checked again for both cases: with fewer than two entries the user gets a message, and
        // the promise stays open.
        if (chosen.length >= 2) onAnswer(chosen.map(participantOf));
        else showErrorMsg(getText('conference.few', '请选择参会人员。'));
      }}
    />
  );
}

/** Lets the user choose who takes part. */
export function ChooseConferenceUsers(
  question: ParticipantQuestion,
): Promise<readonly Participant[] | null> {
  return new Promise((resolve) => {
    openPicker((layer) => {
      // Null is an ordinary answer and no rejection, so callers have to check for it.
      const answer = (chosen: readonly Participant[] | null): void => {
        layer.remove();
        resolve(chosen);
      };
      return <Chooser layer={layer} question={question} onAnswer={answer} />;
    });
  });
}

/*
 * Creates a group chat from chosen people and departments and then opens it. The choice starts
 * with the user and, if the request names one, a second person. Confirming checks the number of
 * members, asks again if there are departments, and sends one request. On success the dialog
 * closes first, then the group is announced on the bus, and its conversation opens if the user is
 * still where the request was made.
 */
import type { SelectionEntry } from 'component-kit';
import { useState } from 'react';
import { isResSuccess } from '../../shared/answers/answer';
import { fromHere } from '../../shared/answers/here';
import { useLatest } from '../../shared/answers/latest';
import { getText } from '../../shared/lang';
import { bus, loginText, mainAction, mainState } from '../../shared/page';
import { contacts, im } from '../../shared/page/event-names';
import { readGroup } from '../../shared/records/group-news';
import { type Rec, record, text } from '../../shared/values/read';
import { confirmDialog } from '../../shared/widgets/dialogs';
import { requestTip } from '../../shared/widgets/request-tip';
import { store } from '../store';
import { membersOf } from './chosen';
import { type DialogProps, no, openPicker, PickerFrame, yes } from './frame';
import type { NewGroupRequest } from './requests';
import { PEOPLE, recentNode } from './roots';

const MOST = 1000;

/** The entry of a person who belongs to the new group whatever else is chosen. */
function fixed(uid: string): SelectionEntry[] {
  // Contacts come first, then the conversation with that person. If neither gives a name, there is
  // no entry at all.
  const user = mainState()?.userInfo.userInfo.get(uid);
  const session = store.state.session.sessionInfo.get(uid);
  const name = user?.name ?? session?.title;
  if (!name) return [];
  const ownAvatar = uid === loginText('uid') ? loginText('avatarUrl') : '';
  // An empty address counts as none here, so the next source is tried. The login's own picture is
  // the last resort, for the user alone.
  const avatar = user?.avatarUrl || session?.avatarUrl || ownAvatar;
  const avatarId = user?.avatar || session?.avatar;
  // `membersOf` reads the kind from the path. Without it, this person would count neither as a
  // member nor as a department and would be missing from the request.
  const path = [{ itemType: 'user' as const }];
  return [{ key: uid, name, email: user?.email, avatar, avatarId, isDel: false, path }];
}

const askAboutDepartments = (): Promise<'enter' | 'cancel'> =>
  confirmDialog({
    title: getText('createGroup.byDept.title', '确定按部门邀请人员入群吗？'),
    content: (
      <>
        <b className="picker-warning">
          {getText('createGroup.byDept.warning', '【注意】您选择邀请入群的成员包含整个部门！')}
        </b>
        <br />
        {getText(
          'createGroup.byDept.content',
          '误操作将会对他人造成干扰，确定选择无误并创建群吗？',
        )}
      </>
    ),
  });

/** Opens the new group. If the user has gone elsewhere, it only appears in his lists. */
function show(group: Rec, isStillHere: boolean): void {
  // Comes before the check, so the new group is made known even if the user has moved on.
  bus()?.emit(contacts.addGroup, readGroup(group));
  if (!isStillHere) return;
  mainAction()?.mainInfo.setCurrent('message');
  const sessionId = text(group.session_id);
  // Without its type, a conversation that the server doesn't know yet is taken for one with a person.
  if (sessionId) bus()?.emit(im.createSession, { sessionId, type: '2' });
}

function CreateGroup({ layer, userId }: DialogProps & NewGroupRequest) {
  const self = loginText('uid');
  const [loading, setLoading] = useState(false);
  // Later changes keep the button off while the list is empty or holds the user alone. One entry
  // of anybody else turns it on, and `create` still checks the number.
  const [disabled, setDisabled] = useState(!userId);
  const [selectedList] = useState(() => [...fixed(self), ...(userId ? fixed(userId) : [])]);
  const [treeBefore] = useState(() => recentNode('single'));
  const latest = useLatest();
  const close = () => layer.remove();

  const create = async (chosen: SelectionEntry[]) => {
    const counts = latest.start();
    const { dids, members } = membersOf(chosen);
    // The user counts, too: with one other person there are 2 members, which is enough. A
    // department passes by itself, as its people aren't counted here.
    if (dids.length === 0 && members.length < 2) {
      const errMsg = getText('createGroup.few', '至少需要2个群成员。');
      requestTip.show({ errMsg, errStatus: 'error' });
      return;
    }
    if (dids.length > 0 && (await askAboutDepartments()) !== 'enter') return;
    if (!counts()) return;
    setLoading(true);
    // Has to be taken before the wait, because it is compared with where the user is once the
    // answer has come.
    const isStillHere = fromHere();
    const answer = await store.action.group.createGroup({ dids, members });
    if (!counts()) return;
    setLoading(false);
    // On a failure the dialog stays open, with the button usable again.
    if (!isResSuccess(answer)) return;
    close();
    show(record(answer.datas), isStillHere());
  };

  return (
    <PickerFrame
      layer={layer}
      selectedList={selectedList}
      treeBefore={treeBefore}
      name="CreateGroup"
      title={getText('createGroup.title', '创建群聊')}
      init={PEOPLE}
      max={MOST}
      onExceedMax={getText('createGroup.maxNumber', '最多选取{text}人', { text: MOST })}
      zIndex="6000"
      bottomBtn={[yes({ loading, disabled }), no()]}
      onSelectedChange={({ list }) =>
        setDisabled(list.length < 2 && (list[0]?.key ?? self) === self)
      }
      onClose={close}
      onYes={(chosen) => void create(chosen)}
    />
  );
}

export const createGroup = (request?: NewGroupRequest): void =>
  openPicker((layer) => <CreateGroup layer={layer} userId={request?.userId} />);

/*
 * Lets the user pick people and departments, with recent single chats above the roots, and adds
 * them to the group `id` in one request. Confirming splits the choice into departments and people;
 * if it holds a department, a question comes first. The dialog goes once the server accepts the
 * invitation or holds it for approval, and stays open on other answers.
 */
import type { SelectionEntry } from 'component-kit';
import { useState } from 'react';
import { isResSuccess } from '../../shared/answers/answer';
import { useLatest } from '../../shared/answers/latest';
import { getText } from '../../shared/lang';
import { confirmDialog } from '../../shared/widgets/dialogs';
import { store } from '../store';
import { membersOf } from './chosen';
import { type DialogProps, openPicker, PickerFrame, stayInside, yes } from './frame';
import type { InvitationRequest } from './requests';
import { PEOPLE, recentNode } from './roots';

/** The server's code for an invitation that a manager has yet to approve. */
const WAITING = '10005009';

const askAboutDepartments = (): Promise<'enter' | 'cancel'> =>
  confirmDialog({
    title: getText('groupAddMember.byDept.title', '确定邀请部门成员入群吗？'),
    content: getText(
      'groupAddMember.byDept.content',
      '注意，您选择邀请入群的成员包含整个部门！误操作将会对他人造成干扰，确定选择无误吗？',
    ),
  });

function AddGroupMember({ layer, id, disableKeys, max }: DialogProps & InvitationRequest) {
  const [loading, setLoading] = useState(false);
  const [disabled, setDisabled] = useState(true);
  const [treeBefore] = useState(() => recentNode('single'));
  const latest = useLatest();
  const close = () => layer.remove();

  const add = async (chosen: SelectionEntry[]) => {
    // Taken before the question, so it covers both waits: a run that no longer counts neither
    // sends the request nor touches the dialog.
    const counts = latest.start();
    const { dids, members } = membersOf(chosen);
    if (dids.length > 0 && (await askAboutDepartments()) !== 'enter') return;
    if (!counts()) return;
    setLoading(true);
    const answer = await store.action.group.addMember({ group_id: id, dids, members });
    if (!counts()) return;
    setLoading(false);
    // An invitation that waits for approval leaves nothing more to do here. After other codes the
    // button works again, as `loading` is already off.
    if (isResSuccess(answer) || isResSuccess(answer, WAITING)) close();
  };

  // The number is given under both names: the standard text holds `{max}`, another language's may
  // hold `{text}`.
  const tooMany = getText('groupAddMember.max', '最多选取{max}人', { text: max, max });
  return (
    <PickerFrame
      layer={layer}
      treeBefore={treeBefore}
      disableKeys={disableKeys}
      max={max}
      name="AddGroupMember"
      title={getText('groupAddMember.title', '添加成员')}
      init={PEOPLE}
      onExceedMax={tooMany}
      zIndex="6000"
      bottomBtn={[yes({ loading, disabled })]}
      onSelectedChange={({ list }) => setDisabled(list.length === 0)}
      onClose={close}
      onMouseDown={stayInside}
      onYes={(chosen) => void add(chosen)}
    />
  );
}

export const addGroupMember = (request: InvitationRequest): void =>
  openPicker((layer) => <AddGroupMember layer={layer} {...request} />);

/*
 * Lets the user change a group's managers in a member list where the present ones are already
 * ticked. On confirmation the choice is compared with the ticks the request came with, and only
 * the differences are sent, removals before additions. A refused request shows a tip, and the
 * dialog closes after both steps.
 */
import type { SelectionEntry } from 'component-kit';
import { useState } from 'react';
import { codeOf, isResSuccess } from '../../shared/answers/answer';
import { getText } from '../../shared/lang';
import { requestTip } from '../../shared/widgets/request-tip';
import { store } from '../store';
import { type DialogProps, no, openPicker, PickerFrame, stayInside, yes } from './frame';
import { listOf, useMemberSearch } from './members';
import type { MembersRequest } from './requests';

const MOST = 10;

/**
 * A refusal is shown but not thrown, so a refused removal doesn't keep the additions from being
 * sent.
 */
async function change(ask: Promise<unknown>): Promise<void> {
  const answer = await ask;
  if (isResSuccess(answer)) return;
  requestTip.show({ errCode: codeOf(answer), errType: 'setGroupAdmin' });
}

function SetAdmin({ layer, ...request }: DialogProps & MembersRequest) {
  const { id: group_id, members } = request;
  const [loading, setLoading] = useState(false);
  // Built on the first render only; later renders keep the same tree.
  const [tree] = useState(() => listOf(request));
  const search = useMemberSearch(request);
  const close = () => layer.remove();

  const save = async (chosen: SelectionEntry[]) => {
    const { removeAdmins, setAdmins } = store.action.group;
    const before = members.filter(({ checked }) => checked).map(({ key }) => key);
    const after = chosen.map(({ key }) => key);
    // With 1 and 2 before and 2 and 3 after, this gives 1 and the next line gives 3. Member 2 is
    // in neither list.
    const unset_manager_uids = before.filter((key) => !after.includes(key));
    const manager_uids = after.filter((key) => !before.includes(key));
    setLoading(true);
    // Removals are awaited first to make room: when one of ten managers is swapped, adding first
    // would make eleven.
    if (unset_manager_uids.length > 0) {
      await change(removeAdmins({ group_id, unset_manager_uids }));
    }
    if (manager_uids.length > 0) await change(setAdmins({ group_id, manager_uids }));
    close();
  };

  const tooMany = getText('groupSetAdmin.max', '管理员最多设置{text}人', { text: MOST });
  return (
    <PickerFrame
      layer={layer}
      tree={tree}
      name="SetAdmin"
      title={getText('groupSetAdmin.title', '设置管理员')}
      max={MOST}
      onExceedMax={tooMany}
      zIndex="7000"
      bottomBtn={[yes({ loading }), no()]}
      onSearchChange={search}
      onClose={close}
      onMouseDown={stayInside}
      onYes={(chosen) => void save(chosen)}
    />
  );
}

export const setGroupAdmin = (request: MembersRequest): void =>
  openPicker((layer) => <SetAdmin layer={layer} {...request} />);

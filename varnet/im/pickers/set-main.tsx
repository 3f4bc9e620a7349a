/*
 * Hands a group over to one member chosen from a radio list. The server's answer goes either to
 * the caller's callback, which then takes care of everything else, or to a tip and, on success, to
 * follow. That function lowers the user's rights in the store, asks for the group afresh and
 * announces the new role on the page's bus.
 */
import type { SelectionEntry } from 'component-kit';
import ondrel from 'ondrel';
import { useState } from 'react';
import { codeOf, isResSuccess } from '../../shared/answers/answer';
import { getText } from '../../shared/lang';
import { bus } from '../../shared/page';
import { contacts } from '../../shared/page/event-names';
import { record, text } from '../../shared/values/read';
import { requestTip } from '../../shared/widgets/request-tip';
import { store } from '../store';
import { type DialogProps, no, openPicker, PickerFrame, stayInside, yes } from './frame';
import { listOf, useMemberSearch } from './members';
import type { OwnerRequest } from './requests';

const MEMBER = ondrel.GROUP_MEMBER_TYPE_NORMAL;

/** The user is an ordinary member from now on. */
async function follow(id: string, { key: mainUid, name: mainName }: SelectionEntry): Promise<void> {
  const { state, action } = store;
  // Only a group that the store already holds is changed, and before the request, so the new owner
  // and rights show without waiting for the server.
  if (state.group.groupInfo.has(id)) {
    action.group.mergeGroupInfo(id, { mainUid, mainName, permissions: MEMBER });
  }
  const group = record(record(await action.group.getGroupInfo(id)).datas);
  // Looked up after the wait, so that the fallbacks below come from the store as it is now, not as
  // it was before the request.
  const known = state.group.groupInfo.get(id);
  bus()?.emit(contacts.setGroupType, {
    group_id: id,
    host_cid: text(group.host_cid) ?? known?.mainCid,
    user_type: MEMBER,
    public_group: text(group.public_group) ?? known?.public_group,
  });
}

function SetMain({ layer, callback, ...request }: DialogProps & OwnerRequest) {
  const { id } = request;
  const [loading, setLoading] = useState(false);
  // Disabled until exactly one member is chosen.
  const [disabled, setDisabled] = useState(true);
  const [tree] = useState(() => listOf(request));
  const search = useMemberSearch(request);
  const close = () => layer.remove();

  const handOver = async (owner: SelectionEntry) => {
    setLoading(true);
    const answer = await store.action.group.setCroupMain({ group_id: id, owner_uid: owner.key });
    // With a callback neither the tip nor follow runs, whether the transfer succeeded or not.
    if (callback) callback(answer);
    else {
      // Shown for success as well as failure, unlike in the manager dialog; the code decides what
      // it says.
      requestTip.show({ errCode: codeOf(answer), errType: 'setGroupMain' });
      // Awaited, so the dialog stays open in its loading state until the group has been read
      // again.
      if (isResSuccess(answer)) await follow(id, owner);
    }
    close();
  };

  return (
    <PickerFrame
      layer={layer}
      tree={tree}
      name="SetMain"
      title={getText('groupSetMain.title', '转让群主')}
      type="radio"
      robotDisable
      isIntegration={undefined}
      zIndex="7000"
      bottomBtn={[yes({ loading, disabled }), no()]}
      onSearchChange={search}
      onSelectedChange={({ list }) => setDisabled(list.length !== 1)}
      onClose={close}
      onMouseDown={stayInside}
      onYes={([owner]) => owner && void handOver(owner)}
    />
  );
}

export const setGroupMain = (request: OwnerRequest): void =>
  openPicker((layer) => <SetMain layer={layer} {...request} />);

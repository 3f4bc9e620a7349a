/*
 * Takes the user out of a group, by quitting or by disbanding it, after he has confirmed. An owner
 * who isn't alone is first sent to hand the group over, and quits once that has succeeded. All
 * ways end in `leave`, which marks the group in the shared `leaving` set while it works.
 */
import { isResSuccess } from '../../../../shared/answers/answer';
import { handsFree } from '../../../../shared/answers/free-hands';
import { getText } from '../../../../shared/lang';
import { loginText } from '../../../../shared/page';
import type { Rec } from '../../../../shared/values/read';
import { confirmDialog } from '../../../../shared/widgets/dialogs';
import { ofLogin } from '../../../../shared/widgets/dialogs/own-layer';
import { setGroupMain } from '../../../pickers';
import { store } from '../../../store';
import { leaving } from '../../../store/groups/leaving';
import { candidates } from './candidates';

const { group: actions, session } = store.action;

/**
 * While the id is in `leaving`, `showRemoved` keeps quiet, so the user isn't told that he is out
 * of a group he is just leaving. The mark must come before the request and go even if it throws,
 * or later notices for this id would be swallowed.
 */
async function leave(id: string, ask: (id: string) => Promise<Rec>): Promise<void> {
  leaving.add(id);
  try {
    // A refused request leaves the conversation in place.
    if (isResSuccess(await ask(id))) await session.deleteSession(id, true);
  } finally {
    leaving.delete(id);
  }
}

function handOver(id: string): void {
  setGroupMain({
    id,
    mainUid: store.state.group.groupInfo.get(id)?.mainUid ?? '',
    members: candidates(id, 'setGroupMain'),
    // Once the new owner is set, the old one leaves without another question. If the answer is a
    // failure he stays, still as owner.
    callback: (answer) => {
      if (isResSuccess(answer)) void leave(id, actions.outGroup);
    },
  });
}

/** Tells the owner to hand over the group before he leaves. */
function sendToHandOver(id: string): void {
  const next = { txt: getText('groupOut.button.setMain', '转让群主'), type: 'primary' } as const;
  const no = { txt: getText('button.no', '取消') };
  ofLogin.show({
    title: getText('groupOut.title', '退出群聊'),
    content: getText('groupOut.content1', '您是该群群主，退群前请先转让群主'),
    btn: [no, next],
    // The key is the button's index in `btn` as a string: '0' cancels, '1' goes on to the picker.
    onClickKey: (key) => {
      if (key === '1') handOver(id);
    },
  });
}

export async function askToQuit(id: string): Promise<void> {
  const group = store.state.group.groupInfo.get(id);
  if (!group) return;
  if (group.mainUid === loginText('uid')) {
    // While the members are unknown, he may not be the last one.
    const mayAsk = handsFree();
    const members = await actions.syncGroupMemberList(id, true);
    if (!mayAsk()) return;
    // Exactly one member means the owner himself, who goes on to the usual question. Two members
    // lead to the hand-over, and so does an empty list.
    if (members.length !== 1) return sendToHandOver(id);
  }
  const answer = await confirmDialog({
    title: getText('groupOut.title', '退出群聊'),
    content: getText('groupOut.content', '退群后，不能查看此群消息的历史记录，也接收不到此群消息'),
    btnType: 'danger',
  });
  if (answer === 'enter') await leave(id, actions.outGroup);
}

/**
 * Doesn't check who asks: the foot of the panel draws the button for the owner alone.
 */
export async function askToDisband(id: string): Promise<void> {
  if (!store.state.group.groupInfo.has(id)) return;
  const content =
    '解散该群后，该群的聊天记录及聊天图片、文件也将被删除，如有重要文件，请先转存后再解散';
  const answer = await confirmDialog({
    title: getText('groupDelete.title', '解散群聊'),
    content: getText('groupDelete.content', content),
    btnType: 'danger',
  });
  if (answer === 'enter') await leave(id, actions.disband);
}

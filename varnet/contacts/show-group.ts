/*
 * Fetches a group's data and puts it into the detail panel, either because the group was chosen
 * (showGroup) or because it has changed while on the screen (refreshGroup). Both go through ask,
 * which drops an answer that no longer counts or that comes after the detail was replaced. Only
 * showGroup tells the user why a group can't be shown; refreshGroup ignores what ask returns.
 */
import { codeOf, isResSuccess } from '../shared/answers/answer';
import { handsFree } from '../shared/answers/free-hands';
import { Latest } from '../shared/answers/latest';
import { CONSTANTS } from '../shared/app-config';
import { fill, getText } from '../shared/lang';
import { imAction, loginText } from '../shared/page';
import { type Rec, record, shortText, table, text } from '../shared/values/read';
import { ofLogin } from '../shared/widgets/dialogs/own-layer';
import { store } from './store';
import { GROUP } from './store/navigation';
import { LEAF } from './store/nodes';
import type { DetailData } from './store/states';

const YES = '1';
const newest = new Latest(() => loginText('uid'));

/**
 * Missing texts become empty ones. `showOutside` needs a host `cid` that differs from the login's,
 * so a group without one is not marked as outside.
 */
function detailOf(groupId: string, group: Rec): DetailData {
  const cid = text(group.host_cid);
  return {
    groupId,
    name: shortText(group.name) ?? '',
    notice: text(record(group.announce).groupNotice) ?? '',
    avatar: text(group.icon) ?? '',
    avatar_url: text(group.avatar_url) ?? '',
    groupNumber: text(group.member_count) ?? '',
    groupType: text(group.type) ?? '',
    groupAdmin: shortText(group.host_name) ?? '',
    showOutside: Boolean(cid) && cid !== loginText('cid'),
    isPublic: text(group.public_group) === YES,
  };
}

const gone = () => getText('contactsGroup.error.get', '群信息获取失败');

/** Why a group can't be shown any more, by the answer's code. */
const REASONS = table<() => string>({
  [CONSTANTS.GROUP_STATUS_DISBAND]: () =>
    getText('contactsGroup.error.delete', '群聊【{text}】已被解散'),
  [CONSTANTS.GROUP_STATUS_kick]: () =>
    getText('contactsGroup.error.out', '你已被移出群聊【{text}】'),
  [CONSTANTS.GROUP_STATUS_CLOUD_DIS]: gone,
  [CONSTANTS.GROUP_STATUS_UNAVAILABLE]: gone,
});

/** The group stays in the list until the user has read why it goes. */
function sayFarewell(id: string, reason: string): void {
  // Class nodes lie in the same map, so the type is checked before the name is read.
  const group = store.state.contacts.groupList.get(id);
  const name = group?.type === LEAF ? group.data.name : '';
  ofLogin.error({
    title: getText('contactsGroup.title', '提示'),
    content: fill(reason, { text: name }),
    btn: [{ txt: getText('button.yes', '确定'), type: 'primary' }],
    onClickKey() {
      store.action.contacts.deleteSelfGroup(id);
      // With the type no longer GROUP, a later refreshGroup for this id asks nothing.
      store.action.contacts.setDetail({ type: '-1' });
    },
  });
}

async function ask(id: string): Promise<Rec | undefined> {
  const { state, action } = store;
  const counts = newest.start();
  // setDetail makes a new object on each call, so comparing references notices even a second
  // choice of the same group.
  const before = state.contacts.contactsDetail;
  const answer = await imAction()?.group.getGroupInfo(id);
  // Meanwhile the user may have chosen something else.
  if (!counts() || state.contacts.contactsDetail !== before) return undefined;
  if (isResSuccess(answer)) {
    const data = detailOf(id, record(answer?.datas));
    action.contacts.setDetail({ id: 'group', _id: id, type: GROUP, data });
  }
  return answer;
}

export async function showGroup(id: string): Promise<void> {
  // Called before the request and consulted after it, so that the check spans the wait.
  const mayAsk = handsFree();
  const answer = await ask(id);
  // A dropped answer, or a code without an entry in REASONS, opens no dialog.
  const reason = answer && REASONS[String(codeOf(answer))];
  if (reason && mayAsk()) sayFarewell(id, reason());
}

/** Updates the group on the screen after somebody has changed it. */
export function refreshGroup(id: string): void {
  const { type, _id } = store.state.contacts.contactsDetail;
  // Without this check a push about another group would replace what the user is looking at, since
  // ask writes its answer into the detail panel.
  if (type === GROUP && _id === id) void ask(id);
}

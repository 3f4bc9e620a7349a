import { omitBy } from 'lodash-es';
import ondrel from 'ondrel';
import { getText } from '../../shared/lang';
import { loginText } from '../../shared/page';
import type { SessionRecord } from '../../shared/types';
import { list, type Rec, record, table, text } from '../../shared/values/read';
import { sayFarewell, takeBackFarewell } from '../farewells';
import { store } from '../store';
import { leaving } from '../store/groups/leaving';
import { SYSTEM_APP } from './setting-changes';

type Handler = (session: SessionRecord, datas: Rec) => void;

const DISMISSED = '2';
/** Removed by somebody, dismissed with the group, or gone by himself on another device. */
const QUITS: readonly unknown[] = ['1', DISMISSED, '3'];
const [OWNER, MEMBER] = ['104', '110'];

/** Drops the fields that a notice lacks, so that the stored ones stay. */
const told = <Fields extends object>(fields: Fields): Partial<Fields> =>
  omitBy(fields, (value) => value === undefined || value === '');

/** The conversation stays on the screen until the user has read why it goes. */
function tellEnd(id: string, name: string, isDismissed: boolean): void {
  const key = isDismissed ? 'delete' : 'out';
  sayFarewell(id, {
    kind: 'warning',
    title: getText('messagePage.head.title', '提示'),
    content: getText(`contactsGroup.error.${key}`, '已经被移出群【{text}】。', { text: name }),
    isGroupGone: true,
  });
}

/** Whether it is the user who is out of the group. */
const isLost = ({ uids, quit_type }: Rec): boolean =>
  list(uids).map(text).includes(loginText('uid')) && QUITS.includes(text(quit_type));

function lose({ id, title }: SessionRecord, datas: Rec): void {
  if (!isLost(datas) || leaving.has(id)) return;
  const isDismissed = text(datas.quit_type) === DISMISSED;
  if (store.state.session.current === id) tellEnd(id, text(datas.name) || title, isDismissed);
  else void store.action.session.deleteSession(id, true);
}

/**
 * Only members are told of new members, so the user is in the group. If he was removed before and
 * is asked back now, the dialog about his removal goes.
 */
function join({ id }: SessionRecord, { uids }: Rec): void {
  store.action.session.takeNotice(id, { groupStatus: '1' });
  const news = list(uids).map(text);
  if (news.length > 0 && !news.includes(loginText('uid'))) return;
  store.action.session.noteReturn(id);
  takeBackFarewell(id);
}

function revise({ id, title, avatar }: SessionRecord, datas: Rec): void {
  const name = text(datas.name) || title;
  const picture = text(datas.icon);
  // A new picture without an address clears the stored address, which shows the old picture.
  const isOther = picture !== undefined && picture !== '' && picture !== avatar;
  const avatarUrl = text(datas.avatar_url) || (isOther ? '' : undefined);
  const looks = {
    ...told({ avatar: picture }),
    ...(avatarUrl !== undefined && { avatarUrl }),
  };
  const public_group = text(datas.public_group);
  store.action.group.mergeGroupInfo(id, {
    name,
    ...looks,
    ...told({
      number: text(datas.member_count),
      isLookHistryMsg: text(datas.history_setting),
      isShowDept: text(datas.display_dept_setting),
      isValidate: text(datas.validate_setting),
      public_group,
    }),
  });
  store.action.session.takeNotice(id, {
    title: name,
    ...looks,
    ...(public_group !== undefined && { isPublicGroup: Number(public_group) !== 0 }),
  });
}

function handOver({ id }: SessionRecord, { host_uid, host_name, host_cid }: Rec): void {
  const own = loginText('uid');
  const [mainUid, cid] = [text(host_uid), text(host_cid)];
  const wasOwner = store.state.group.groupInfo.get(id)?.mainUid === own;
  const permissions = mainUid === own ? OWNER : wasOwner ? MEMBER : undefined;
  store.action.group.mergeGroupInfo(
    id,
    told({ mainUid, mainName: text(host_name), cid, permissions }),
  );
  store.action.session.takeNotice(id, told({ host_cid: cid }));
}

const handlers = table<Handler>({
  [ondrel.TRANSFER_EVENT_GROUP_MEMBER_DEL]: lose,
  [ondrel.TRANSFER_EVENT_GROUP_MEMBER_ADD]: join,
  [ondrel.TRANSFER_EVENT_GROUP_UPDATE]: revise,
  [ondrel.TRANSFER_EVENT_GROUP_ROLE]: ({ id }, { user_type }) =>
    store.action.group.mergeGroupInfo(id, told({ permissions: text(user_type) })),
  [ondrel.TRANSFER_EVENT_GROUP_TRANSFER]: handOver,
});

/** Keeps the groups that the user talks in as the server tells of them. */
export function changeGroup({ from_app_id, push_msg }: Rec): void {
  const { protocol, content } = record(push_msg);
  const isMeant = text(protocol) === ondrel.TRANSFER_PROTOCOL_GROUP_MANAGER;
  if (text(from_app_id) !== SYSTEM_APP || !isMeant) return;
  const { event, datas } = record(content);
  const id = text(record(datas).group_id) ?? '';
  store.action.group.noteGroup(id);
  const session = store.state.session.sessionInfo.get(id);
  if (session) handlers[text(event) ?? '']?.(session, record(datas));
  else if (text(event) === ondrel.TRANSFER_EVENT_GROUP_MEMBER_DEL && isLost(record(datas))) {
    store.action.session.noteEnd(id);
  }
}

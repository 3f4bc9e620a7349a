import './join-group.css';
import { codeOf, reasonOf } from '../../shared/answers/answer';
import { choosePlace } from '../../shared/answers/here';
import type { StillCounts } from '../../shared/answers/latest';
import { getText } from '../../shared/lang';
import { ofLogin } from '../../shared/widgets/dialogs/own-layer';
import { toast } from '../../shared/widgets/toast';
import { UserAvatar } from '../../shared/widgets/user-avatar';
import { store } from '../store';
import type { GroupInfo } from '../store/groups/state';
import type { SessionRequest } from './request';
import { Waiting } from './waiting';

const JOIN = '1';
const MASK = '-2';
/** How the user came to the group, as the server wants to know it. */
const BY_SEARCH = '119';
const BY_INVITATION = '118';
const WAITS = 10005009;

const DONE_SECONDS = 4;
const FAILED_SECONDS = 5;

/** Who lets new members in, by the group's setting. */
const rules = (): Readonly<Record<string, string>> => ({
  1: getText('openSession.join.approved', '加入该群需要群管理员验证'),
  2: getText('openSession.join.invited', '加入该群需要群管理员邀请'),
});

type Group = Pick<GroupInfo, 'id' | 'name' | 'avatar' | 'avatarUrl' | 'number' | 'isValidate'>;

async function join(group_id: string, by?: string, inviter = '0'): Promise<boolean> {
  const join_type = by === 'search' ? BY_SEARCH : BY_INVITATION;
  const answer = await store.action.group.applyJoinGroup({
    group_id,
    inviter_uid: inviter,
    join_type,
  });
  const code = codeOf(answer);
  const reason = reasonOf(answer);
  if (code === 0) {
    const content = reason || getText('openSession.join.done', '加群成功。');
    toast.success({ content, duration: DONE_SECONDS });
  } else if (code === WAITS) {
    const waits = getText('openSession.join.waits', '加群申请提交成功，请等待管理员验证。');
    toast.success({ content: reason || waits, duration: DONE_SECONDS });
  } else {
    const content = reason || getText('openSession.join.failed', '加入群失败');
    toast.error({ content, duration: FAILED_SECONDS });
  }
  return code === 0;
}

type Open = (request: SessionRequest, isWanted: StillCounts) => Promise<unknown>;

/** Offers to join a group that the user has found or was invited to. `open` opens what he has joined. */
export function openJoinGroupModal(
  group: Group,
  open: Open,
  by?: string,
  inviter?: string,
): Promise<void> {
  const { id, name, avatar, avatarUrl, number = '', isValidate = '' } = group;
  async function enter(): Promise<void> {
    const request = { type: '2', sessionId: id, data: { title: name } };
    const isWanted = choosePlace();
    const waiting = new Waiting(request, isWanted);
    if (!(await join(id, by, inviter))) waiting.stay();
    else if (isWanted()) await open(request, isWanted);
  }
  return new Promise((resolve) => {
    ofLogin.show({
      className: 'apply-join-group',
      title: getText('openSession.join.title', '加入群聊'),
      content: (
        <div className="join-group">
          <UserAvatar uid={id} avatar={avatar} name={name} url={avatarUrl} type="2" />
          <h3>{name}</h3>
          <p>{getText('openSession.join.members', '(共$0人)', [number])}</p>
          {rules()[isValidate] && <p>{rules()[isValidate]}</p>}
        </div>
      ),
      btn: [
        { txt: getText('button.no', '取消') },
        { txt: getText('openSession.join.yes', '加入该群'), type: 'primary' },
      ],
      maskClosable: false,
      async onClickKey(key) {
        if (key === MASK) return;
        if (key === JOIN) await enter();
        resolve();
      },
    });
  });
}

import { compact, get, keyBy, set, toString as toText } from 'lodash-es';
import { decoratorTool } from '../../helpers/decorator-tool';
import { getApi } from '../../helpers/get-api';
import { isSuccess } from '../../helpers/is-success';
import type { CallHandle, PushDescriptor, Rec } from '../../types';
import { records } from '../../util/records';
import { within } from '../../util/within';
import { Socket, type SocketProps } from '../data-handle/main';
import { noticeParse } from '../data-handle/msg-analysis';
import { Notice, type NoticeOn } from '../data-handle/notice';
import * as http from '../fetch/conference';
import { inviteNotice, statusChangeNotice } from '../protocol/conference';

const go = decoratorTool('conference');

/**
 * How long news of a meeting waits for names and pictures. After that it is told without them,
 * since it must not come late.
 */
const LOOK_UP_MS = 3000;

/** Audio and video meetings. Whoever is in one comes with name and picture. */
export class Conference extends Socket {
  declare readonly ToInvite: NoticeOn;
  declare readonly ToStatusChange: NoticeOn;
  /**
   * The last news, which the next one waits for. In the wrong order, an old state of a meeting
   * would replace the new one.
   */
  #earlier: Promise<unknown> = Promise.resolve();
  readonly monitor = [
    { name: 'ToInvite', protocol: this.#completed(inviteNotice), explain: '会议邀请' },
    {
      name: 'ToStatusChange',
      protocol: this.#completed(statusChangeNotice),
      explain: '会议成员状态变化',
    },
  ];

  constructor(props: SocketProps) {
    super(props);
    new Notice({ ...props, monitor: this.monitor, self: this });
  }

  readonly GoPing = go('GoPing', http.ping);
  readonly GoSetStatus = go('GoSetStatus', http.setStatus);
  readonly GoCreate = go('GoCreate', this.#meeting(http.create));
  readonly GoGetMyList = go('GoGetMyList', this.#meeting(http.getMyList));
  readonly GoGetRoomInfo = go('GoGetRoomInfo', this.#meeting(http.getRoomInfo));
  readonly GoInvite = go('GoInvite', this.#meeting(http.invite));
  readonly GoGetToken = go('GoGetToken', http.getToken);

  #meeting<Data>(call: (data?: Data) => CallHandle) {
    return async (data?: Data): Promise<Rec> => {
      const answer = await call(data);
      return isSuccess(answer) ? this.#complete(answer, ['datas']) : answer;
    };
  }

  #completed(notice: PushDescriptor): PushDescriptor {
    const fnData = (push: Rec) => {
      noticeParse(push);
      const news = this.#complete(push, ['notice', 'content', 'datas']);
      const turn = Promise.all([news, this.#earlier]).then(([completed]) => completed);
      this.#earlier = turn.catch(() => {});
      return turn;
    };
    return { ...notice, fnData };
  }

  /** Adds who the members, their inviters and the creator of the meeting at this path are. */
  async #complete(record: Rec, path: string[]): Promise<Rec> {
    const creator: unknown = get(record, [...path, 'creator']);
    const members = records(get(record, [...path, 'users']));
    const summary = await this.#lookUp([creator, ...members.flatMap((m) => [m.uid, m.inviter])]);
    if (creator) set(record, [...path, 'creator_info'], summary(creator));
    const users = members.map((member) => ({
      ...member,
      ...summary(member.uid),
      ...(member.inviter ? { inviter_info: summary(member.inviter) } : {}),
    }));
    return set(record, [...path, 'users'], users);
  }

  async #lookUp(wanted: unknown[]) {
    const uids = compact(wanted);
    const mask = ['avatar', 'name', 'uid', 'label'];
    const getUserInfo = getApi(this)(['user', 'GoGetUserInfo']);
    const asked = uids.length > 0 ? getUserInfo?.({ uids, mask }) : undefined;
    const answer = asked && (await within(LOOK_UP_MS, asked));
    const users = keyBy(isSuccess(answer) ? records(answer?.users) : [], 'uid');
    // A user who isn't found keeps his id, by which the screens know him.
    return (uid: unknown) => {
      const { name, avatar_url } = users[toText(uid)] ?? {};
      return { uid: toText(uid), name: toText(name), avatar_url: toText(avatar_url) };
    };
  }
}

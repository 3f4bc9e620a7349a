import { getNoticeMsg } from '../../../helpers/get-notice-msg';
import type { Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';
import { p2pNotice } from '../../const';
import { SELF, type Socket, socketSymbol } from '../../data-handle/main';
import { msgParse } from '../../data-handle/msg-analysis';
import { addAvatarUrls, typeOf } from './infos';

const {
  GROUP_MANAGEMENT_EVENT_CREATE,
  GROUP_MANAGEMENT_EVENT_JOIN,
  GROUP_MANAGEMENT_EVENT_REVISE,
} = p2pNotice;
const newcomers: unknown[] = [GROUP_MANAGEMENT_EVENT_CREATE, GROUP_MANAGEMENT_EVENT_JOIN];

/** Completes what is told of a group by the address of its picture and its type for this user. */
export async function readNotice(facade: Socket, notice: Rec): Promise<Rec> {
  msgParse(notice, 'push_msg');
  const push = isRecord(notice.push_msg)
    ? notice
    : await getNoticeMsg(notice, facade[socketSymbol][SELF]);
  const { push_msg } = push;
  if (!isRecord(push_msg) || push_msg.protocol !== p2pNotice.GROUP_MANAGEMENT) return push;
  const { content } = push_msg;
  if (!isRecord(content) || !isRecord(content.datas)) return push;

  const isNew = newcomers.includes(content.event);
  if (!isNew && content.event !== GROUP_MANAGEMENT_EVENT_REVISE) return push;
  const [datas = {}] = await addAvatarUrls(facade, [content.datas], 'icon');
  if (isNew && datas.type) datas.type = typeOf(datas.group_id, datas.type);
  return { ...push, push_msg: { ...push_msg, content: { ...content, datas } } };
}

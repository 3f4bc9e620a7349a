import { fill, getText } from '../../shared/lang';
import { bus } from '../../shared/page';
import { main } from '../../shared/page/event-names';
import { text } from '../../shared/values/read';
import { toast } from '../../shared/widgets/toast';
import type { Asker, Peer } from './request';

const TIP_SECONDS = 3;

const isNo = (flag: unknown): boolean => text(flag) === '0';

/** Turns away people of other organisations who are no contacts, and offers to add them. */
export function isStranger(peer: Peer, asker: Asker, message?: string): boolean {
  if (!isNo(peer.isOneCompany) || !isNo(peer.isExternalUser)) return false;
  if (!asker.mayBeTold()) return true;
  const told = message || getText('openSession.stranger', '请先添加 {uname} 为联系人。');
  const name = peer.name || peer.title || '';
  toast.warning({ content: fill(told, { uname: name }), duration: TIP_SECONDS });
  if (asker.mayBeAsked()) bus()?.emit(main.personalInfo, { uid: peer.id || peer.uid, isAdd: true });
  return true;
}

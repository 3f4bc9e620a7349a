import { useState } from 'react';
import { codeOf, reasonOf } from '../../../shared/answers/answer';
import { useLatest } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { loginText } from '../../../shared/page';
import { type Rec, record, text } from '../../../shared/values/read';
import { confirmDialog } from '../../../shared/widgets/dialogs';
import { store } from '../../store';
import { DIALOG_LAYER } from '../layers';
import type { Person } from '../person';
import { fail } from './fail';
import { LinkButton } from './row';

const HIDDEN = 1;

const isHidden = ({ customInfo }: Person): boolean =>
  Number(record(customInfo.user_custom_info).mobilehide) === HIDDEN;

/**
 * A hidden number has a row too: the user can ask for it, though nobody knows whether there is one.
 */
export const needsMobileRow = (person: Person, number: string): boolean =>
  number !== '' || isHidden(person);

async function apply({ uid, userInfo }: Person): Promise<Rec | undefined> {
  const answer = await confirmDialog({
    title: getText('infoCard.mobile.title', '申请查看手机号'),
    content: getText('infoCard.mobile.content', '你的查看申请将会被记录，是否要继续'),
    zIndex: DIALOG_LAYER,
  });
  if (answer !== 'enter') return undefined;
  return store.action.userInfo.applyMobileNumber({ target_uid: uid, target_cid: userInfo.cid });
}

/** Records that the user looks at the number, which shows only once that is stored. */
function writeLog({ uid, userInfo }: Person, number: string): Promise<Rec> {
  const [name, cid, ownUid, deptName] = ['name', 'cid', 'uid', 'deptName'].map(loginText);
  const viewer = `${name}(${cid}-${ownUid}-${deptName})`;
  const path = userInfo.department?.[0]?.path ?? '';
  const viewed = `${userInfo.name}(${userInfo.cid}-${uid}-${path})`;
  const desc = `${viewer}查看了${viewed}的手机号${number}`;
  return store.action.userInfo.sendAuditLog({ op_type: 'display_mobile', op_objs: [uid], desc });
}

/** The number of somebody else. */
export function Mobile({ person, number }: { person: Person; number: string }) {
  const [shown, show] = useState('');
  const latest = useLatest();
  if (shown) return shown;

  const take = (answer: Rec | undefined, found: (answer: Rec) => string): void => {
    if (!answer) return;
    if (codeOf(answer) === 0) show(found(answer));
    else fail(reasonOf(answer) || getText('infoCard.mobile.failed', '申请查看手机号失败'));
  };
  const getMobileNumber = () =>
    void latest.use(apply(person), (answer) =>
      take(answer, ({ datas }) => text(record(datas).mobile) || '-'),
    );
  const sendMobNumClickLog = () => {
    if (!navigator.onLine) return fail(getText('infoCard.mobile.offline', '网络连接失败'));
    void latest.use(writeLog(person, number), (answer) => take(answer, () => number));
  };
  return isHidden(person) ? (
    <LinkButton onClick={getMobileNumber}>
      {getText('infoCard.mobile.apply', '申请查看')}
    </LinkButton>
  ) : (
    <LinkButton onClick={sendMobNumClickLog}>{getText('infoCard.view', '查看')}</LinkButton>
  );
}

/*
 * Asks the server for a group's join key, turns it into a QR picture and shows that in a dialog
 * under the group's avatar and name. The request goes out when the dialog mounts and again when
 * the group's id changes. `draw` makes either a picture or an error toast of the answer, and its
 * result becomes the dialog's state. As long as there is no picture, the dialog stands open with
 * an empty picture area.
 */
import { Modal } from 'component-kit';
import { useEffect, useState } from 'react';
import { reasonOf } from '../../../../shared/answers/answer';
import { useLatest } from '../../../../shared/answers/latest';
import { getText } from '../../../../shared/lang';
import { loginText, mainAction } from '../../../../shared/page';
import { record, text } from '../../../../shared/values/read';
import { toast } from '../../../../shared/widgets/toast';
import { UserAvatar } from '../../../../shared/widgets/user-avatar';
import { mayInvite } from '../../../members/roles';
import { store } from '../../../store';
import type { GroupInfo } from '../../../store/groups/state';

const NEVER_EXPIRES = '1';
const TIP_SECONDS = 5;

/** The QR code's content, as the phones read it. */
const payload = (groupId: string, qrcode_key: string): string =>
  JSON.stringify({
    qrCodeLumoKey: { group: { groupId, uid: loginText('uid'), qrcode_key }, type: 1 },
  });

/**
 * The key alone decides: an answer without one ends in the toast, whatever else it says. The
 * result is also `undefined`, but without a toast, when there is no `mainAction()` to draw with.
 */
function draw(id: string, answer: unknown): string | undefined {
  const key = text(record(record(answer).datas).qrcode_key);
  if (key) return mainAction()?.loginInfo.createQrcodeByStr(payload(id, key));
  const reason = reasonOf(answer) || getText('groupCode.unknown', '未知异常');
  const content = getText('groupCode.failed', '获取qrcode_key失败：') + reason;
  toast.error({ content, duration: TIP_SECONDS });
  return undefined;
}

/** Shows the QR code by which others can join the group. */
export function QrCodeDialog({ group, onClose }: { group: GroupInfo; onClose(): void }) {
  const { id, name, avatar, avatarUrl, number = '' } = group;
  const [picture, setPicture] = useState<string>();
  const latest = useLatest();
  // Only the group's id counts here, not its other fields, so a new name or member count doesn't
  // ask for another key.
  useEffect(() => {
    const asked = store.action.group.getQrcode({ expire_type: NEVER_EXPIRES, group_id: id });
    void latest.use(asked, (answer) => setPicture(draw(id, answer)));
  }, [id, latest]);
  // The role changes only this sentence; the code is requested and drawn either way.
  const hint = mayInvite(group)
    ? getText('groupCode.scan', '使用“Pellin”手机端扫一扫二维码快速加入该群')
    : getText('groupCode.invited', '本群新成员进群仅限群主或管理员邀请');
  const people = getText('groupCode.people', '({text}人)', { text: number });
  return (
    <Modal
      visible
      className="group-code"
      title={getText('groupDetails.code', '群二维码')}
      btn={null}
      onClickKey={onClose}
    >
      <div className="group-code-name">
        <UserAvatar uid={id} name={name} type="2" avatar={avatar} url={avatarUrl} />
        <b className="one-line">{name}</b>
        {people}
      </div>
      <div className="group-code-picture">
        {picture && <img src={picture} alt={getText('groupDetails.code', '群二维码')} />}
      </div>
      <p>{hint}</p>
    </Modal>
  );
}

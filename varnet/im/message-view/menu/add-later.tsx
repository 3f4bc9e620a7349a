/*
 * Shows a dialog that puts a message aside for later, with an optional reminder. Opening it
 * creates a layer, and the dialog gets that layer so that it can remove itself once saving has
 * succeeded. The switch decides whether the chosen time counts: while it is off, the time is
 * neither checked nor passed on. The page's main action does the saving, and its answer decides
 * whether the dialog goes or stays open for another try.
 */
import './add-later.css';
import { Modal, type ShowDom } from 'component-kit';
import dayjs, { type Dayjs } from 'dayjs';
import { useState } from 'react';
import { getText } from '../../../shared/lang';
import { withColon } from '../../../shared/lang/punctuation';
import { beginningOf, messageFormat } from '../../../shared/messages';
import { decodeHTML } from '../../../shared/messages/html';
import { loginText, mainAction } from '../../../shared/page';
import { nameOf } from '../../../shared/records';
import type { MessageRecord } from '../../../shared/types';
import { DatePickerInput } from '../../../shared/widgets/date-picker';
import { openDialog } from '../../../shared/widgets/dialogs/own-layer';
import { SwitchButton } from '../../../shared/widgets/switch-button';
import { toast } from '../../../shared/widgets/toast';

const SOONEST_MINUTES = 5;
const TIP_SECONDS = 5;
const OK = '1';
const MASK = '-2';

interface Conversation {
  id: string;
  type: string;
}

/** What was written, without who wrote it. */
function contentOf(msg: MessageRecord['msg']): string {
  const { text } = messageFormat({ msg, hideCard: true, userInfo: { uid: loginText('uid') } });
  // Shortened first, decoded last: `&lt;` becomes `<`, which React then puts in as text, not as
  // markup.
  return decodeHTML(beginningOf(text));
}

interface AddLaterProps {
  message: MessageRecord;
  session: Conversation;
  layer: ShowDom;
}

function AddDealLaterModal({ message, session, layer }: AddLaterProps) {
  // Computed once, when the dialog opens, and not on each render. Opened at 10:00, the limit stays
  // 10:05 however long the user takes, so the time offered at first always passes the check in
  // `save`.
  const [soonest] = useState(() => dayjs().add(SOONEST_MINUTES, 'minute'));
  const [time, setTime] = useState<Dayjs>(soonest);
  const [isReminding, setReminding] = useState(false);
  const [isSaving, setSaving] = useState(false);
  // A message may lack a sender. Both are then undefined, and a dash stands in if no name is
  // found.
  const { uid, n } = message.msg.u ?? {};

  async function save(): Promise<void> {
    // A time equal to the limit is accepted. Without a reminder the time doesn't matter, even if
    // an earlier one was picked before the switch was turned off.
    if (isReminding && time.isBefore(soonest)) {
      const tooSoon = getText('msgTrain.tooSoon', '提醒时间必须设置在5分钟之后');
      toast.error({ content: tooSoon, duration: TIP_SECONDS });
      return;
    }
    // Set only after the check, so that a time refused as too soon leaves the button usable.
    setSaving(true);
    // Dayjs counts in milliseconds and the action gets whole seconds: 1500 ms would become 2.
    // Undefined stands for no reminder.
    const remindAt = isReminding ? Math.round(time.valueOf() / 1000) : undefined;
    // No main action counts as a refusal too: the dialog stays with what was entered, and the
    // button is released.
    if (await mainAction()?.msgTrain.addDealLater(message, session, remindAt)) layer.remove();
    else setSaving(false);
  }

  return (
    <Modal
      visible
      rdom={layer}
      title={getText('msgTrain.addLater', '添加稍后处理')}
      btn={[
        { txt: getText('button.no', '取消') },
        { txt: getText('button.yes', '确定'), type: 'primary', loading: isSaving },
      ]}
      onClickKey={(key) => {
        // `save` runs on without being awaited, so OK answers false here and the layer is removed
        // only when saving has succeeded.
        if (key === OK) void save();
        return key !== OK && key !== MASK;
      }}
    >
      <div className="add-later">
        <h3>{getText('msgTrain.message', '消息内容')}</h3>
        <p>
          <b>{withColon(nameOf(uid, n) || '-')}</b>
          {contentOf(message.msg)}
        </p>
        <div>
          <SwitchButton
            checked={isReminding}
            title={getText('msgTrain.remind', '设置提醒')}
            onChange={setReminding}
          />
          {getText('msgTrain.remind', '设置提醒')}
          <small>{getText('msgTrain.remindHint', '（开启后，可以设置时间进行提醒）')}</small>
        </div>
        {isReminding && (
          <DatePickerInput
            defaultValue={time}
            format="YYYY-MM-DD HH:mm"
            placeholder={getText('msgTrain.chooseTime', '选择时间')}
            showTime
            disabledDate={(day) => day.isBefore(dayjs(), 'day')}
            onChange={(chosen) => chosen && setTime(chosen)}
            onOk={setTime}
          />
        )}
      </div>
    </Modal>
  );
}

/** Puts a message aside, with a reminder if the user wants one. */
export function showAddDealLaterModal(message: MessageRecord, session: Conversation): void {
  openDialog((layer) => <AddDealLaterModal message={message} session={session} layer={layer} />);
}

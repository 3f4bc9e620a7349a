/*
 * Draws the small line below a message that says it was edited or marked, working only from the
 * fields of the message body.
 */
import { getText } from '../../../shared/lang';
import { dateFormat } from '../../../shared/shared-utils';
import { number, record } from '../../../shared/values/read';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import type { MessageData } from '../item';

/** Below a message: that it was edited, or marked for the conversation. */
export function renderMarks({ msg }: Pick<MessageData, 'msg'>) {
  const { mts, pin } = record(msg.r);
  // Counted in seconds and multiplied by 1000 for the title, so 1700000000 becomes 1700000000000
  // milliseconds.
  const edited = number(mts);
  const isMarked = number(record(pin).action) === 1;
  // With neither mark there is no element at all, so no empty box stays below the message.
  if (!edited && !isMarked) return null;
  const editTitle = getText('messagePage.marks.editTime', '编辑时间：');
  return (
    <div className="msg-bottom-marks">
      {edited !== 0 && (
        <span title={editTitle + dateFormat(edited * 1000, 1)}>
          <SvgIcon type="iconbianjiqunming" />
          {getText('messagePage.marks.edited', '已编辑')}
        </span>
      )}
      {isMarked && (
        <span title={getText('messagePage.marks.markedTitle', '已添加到会话右上角的“标记信息”中')}>
          <SvgIcon type="iconxiaoxibiaoji" />
          {getText('messagePage.marks.marked', '已标记')}
        </span>
      )}
    </div>
  );
}

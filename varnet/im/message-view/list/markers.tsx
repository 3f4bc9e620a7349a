import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { getText } from '../../../shared/lang';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { store } from '../../store';
import type { Row } from './rows';

interface MarkerProps {
  isBottom?: boolean;
  /** Unread messages that lie there; without them it leads to the newest. */
  count?: number;
  /** Says what lies there if it is neither of these. */
  text?: string;
  onOpen(): void;
  onClose?(): void;
}

/** Tells what lies beyond the edge of the list, and leads there. */
export function Marker({ isBottom = false, count, text, onOpen, onClose }: MarkerProps) {
  const told =
    count === undefined
      ? getText('messagePage.body.newest', '直达最新消息')
      : `${count}${getText('messagePage.body.unread', '条未读消息')}`;
  return (
    <div className={classNames('unread-marker', isBottom && 'is-bottom')}>
      <button type="button" className="marker-open" onClick={onOpen}>
        <SvgIcon type={isBottom ? 'icondingweizuixinxiaoxi' : 'icondingweiweiduxiaoxi'} />
        {text ?? told}
      </button>
      {onClose && (
        <ToolButton
          icon="iconguanbibiaoqian"
          className="marker-close"
          title={getText('button.close', '关闭')}
          onClick={onClose}
        />
      )}
    </div>
  );
}

interface RefusedProps {
  /** The conversation's id. */
  id: string;
  rows: readonly Row[];
}

/** Leads to a refused edit whose message isn't at hand: in the list of conversations there is only a sign for it. */
export const RefusedEditMarker = observer(function RefusedEditMarker({ rows, id }: RefusedProps) {
  const { edits } = store.state.message;
  const refused = [...edits.values()].find(
    (edit) =>
      edit.sessionId === id && edit.stage === 'refused' && !rows.some((row) => row.id === edit.id),
  );
  if (!refused) return null;
  return (
    <Marker
      text={getText('messagePage.status.notEdited', '编辑未保存')}
      onOpen={() => store.action.message.goToMessage(refused.id)}
    />
  );
});

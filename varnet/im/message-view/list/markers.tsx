import { classNames } from 'component-kit/class-names';
import { getText } from '../../../shared/lang';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { ToolButton } from '../../../shared/widgets/tool-button';

interface MarkerProps {
  isBottom?: boolean;
  /** Unread messages that lie there; without them it leads to the newest. */
  count?: number;
  onOpen(): void;
  onClose?(): void;
}

/** Tells what lies beyond the edge of the list, and leads there. */
export function Marker({ isBottom = false, count, onOpen, onClose }: MarkerProps) {
  const text =
    count === undefined
      ? getText('messagePage.body.newest', '直达最新消息')
      : `${count}${getText('messagePage.body.unread', '条未读消息')}`;
  return (
    <div className={classNames('unread-marker', isBottom && 'is-bottom')}>
      <button type="button" className="marker-open" onClick={onOpen}>
        <SvgIcon type={isBottom ? 'icondingweizuixinxiaoxi' : 'icondingweiweiduxiaoxi'} />
        {text}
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

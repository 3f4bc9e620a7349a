import { classNames } from 'component-kit/class-names';
import { isEqual } from 'lodash-es';
import { computed } from 'mobx';
import { getText } from '../../../shared/lang';
import { mainState } from '../../../shared/page';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { store } from '../../store';
import type { FoldData } from '../../store/messages/folding';
import type { MessageItemFrameProps } from '.';

/**
 * Where the message stands among similar ones, if it stands among any. For observers: each new message
 * changes the index, and the place of few others.
 */
export function foldOf({ data, isCollection }: MessageItemFrameProps): FoldData {
  if (isCollection || !mainState()?.mainInfo.msgAutoFold) return {};
  const place = computed(() => store.action.message.getFoldDataByMsgId(data.serverId), {
    equals: isEqual,
  });
  return place.get();
}

export const foldMarks = ({ gid, fid, len }: FoldData) =>
  gid === undefined ? {} : { 'data-fold-gid': gid, 'data-fold-idx': fid, 'data-fold-len': len };

interface FoldBarProps {
  fold: FoldData;
  className: string | false;
}

/** Below similar messages: hides all but the first, or shows them again. */
export function FoldBar({ fold: { gid, fid, len = 0, folded = false }, className }: FoldBarProps) {
  if (gid === undefined || len === 0 || fid !== (folded ? 0 : len)) return null;
  const text = folded
    ? getText('messagePage.fold.unfold', '展开折叠的$0条消息', [len])
    : getText('messagePage.fold.fold', '折叠相似的$0条消息', [len]);
  return (
    <button
      type="button"
      className={classNames('msg-fold-bar', folded && 'folded', className)}
      data-mfb-gid={gid}
      onClick={() => store.action.message.foldedMessageByGid(gid)}
    >
      <SvgIcon type="icondingweiweiduxiaoxi" />
      {text}
    </button>
  );
}

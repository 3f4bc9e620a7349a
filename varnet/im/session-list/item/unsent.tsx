import { observer } from 'mobx-react';
import { getText } from '../../../shared/lang';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { store } from '../../store';

/** A sign that a message in this conversation couldn't be sent, since the user may have left it. */
export const Unsent = observer(function Unsent({ id }: { id: string }) {
  if (!store.action.message.hasUnsent(id)) return null;
  const title = getText('sessionList.unsent', '有消息发送失败');
  return <SvgIcon className="is-unsent" type="icon_warning" title={title} />;
});

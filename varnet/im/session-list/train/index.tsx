/*
 * Picks the panel for the open shortcut by its key; the switch also narrows the item to the type
 * which that panel takes. No open shortcut, or a key without a panel, draws nothing.
 */
import { observer } from 'mobx-react';
import { DealLater } from './deal-later';
import { EmojiReplies } from './emoji-replies';
import { openPanel } from './items';
import { Followed, Mentions } from './mentions';

export { MsgTrainBar } from './bar';
export { openPanel } from './items';

/** The panel of the shortcut that is open. */
export const MsgTrainPanel = observer(function MsgTrainPanel() {
  const item = openPanel();
  switch (item?.key) {
    case 'at':
      return <Mentions item={item} />;
    case 'follow':
      return <Followed item={item} />;
    case 'todo':
      return <DealLater item={item} />;
    case 'emoji':
      return <EmojiReplies item={item} />;
    default:
      return null;
  }
});

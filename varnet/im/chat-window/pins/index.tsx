/*
 * Shows the drawer with the marked messages of a conversation. A `Marks` object holds the list and
 * loads it page by page, as scrolling to the bottom asks for more; this component only draws its
 * state. The refresh button and a restored connection both start again from the first page.
 * Closing the drawer turns off the switch in the store by which `ChatMainBox` shows it.
 */
import './pins.css';
import { observer } from 'mobx-react';
import { useEffect, useState } from 'react';
import picture from '../../../../look/pictures/main_none.svg';
import { useReconnect } from '../../../shared/answers/use-reconnect';
import { getText } from '../../../shared/lang';
import type { SessionRecord } from '../../../shared/types';
import { IScroll } from '../../../shared/widgets/i-scroll';
import { openMentioned } from '../../message-view/mentioned';
import { store } from '../../store';
import { Drawer } from '../drawer';
import { MarkedMessage } from './marked-message';
import { Marks } from './marks';

/** What the members of a conversation have marked for each other. */
export const PinMsgs = observer(function PinMsgs({ sessionData }: { sessionData: SessionRecord }) {
  // Kept for the whole life of the component. `Marks` copies id and type, so another conversation
  // needs a new mount, which the key in `ChatMainBox` brings about.
  const [marks] = useState(() => new Marks(sessionData));
  useEffect(() => marks.start(), [marks]);
  // Changes made while the line was broken aren't told later.
  useReconnect(() => void marks.reload());
  const title = getText('pinMsgs.title', '标记');
  // Covers loading, failure and a list without marks. `reload` empties the list first, so the
  // loading text shows then; when a later page fails, the marks already loaded stay on the screen.
  const isEmpty = marks.marks.length === 0;
  return (
    <Drawer
      name="PinMsgs"
      className="pin-msgs"
      title={title}
      onClosed={() => store.action.session.setPinMsgsSwitch(false)}
    >
      <header className="setting-head">
        <h3>{title}</h3>
        <button
          type="button"
          className="panel-link-default"
          title={getText('pinMsgs.reload', '刷新“标记列表”数据')}
          disabled={marks.isLoading}
          onClick={() => void marks.reload()}
        >
          {getText('button.refresh', '刷新')}
        </button>
      </header>
      {isEmpty ? (
        <div className="pin-msgs-none">
          {marks.isLoading ? (
            getText('list.loading', '加载中...')
          ) : (
            <>
              <img src={picture} alt="" width="160" />
              {marks.hasFailed
                ? getText('pinMsgs.failed', '加载失败，请刷新重试')
                : getText('pinMsgs.none', '暂无标记的消息')}
            </>
          )}
        </div>
      ) : (
        <IScroll
          noReuest={marks.isWhole}
          showFooter
          onScrollToBottom={marks.loadMore}
          onClick={openMentioned}
        >
          <ul>
            {marks.marks.map((mark) => (
              <MarkedMessage
                key={mark.messageId}
                mark={mark}
                session={sessionData}
                onRemove={() => void marks.remove(mark)}
              />
            ))}
          </ul>
        </IScroll>
      )}
    </Drawer>
  );
});

/*
 * Draws the open conversation: the scrolled list of messages, the markers above and below it, and
 * the lines for loading and failure. One Reading object, made when the list is mounted, holds the
 * state and receives scrolling, keys, clicks and pointer events. The inner observer draws from
 * that object and the message store, and hands control back to it in effects once the rows are in
 * the page. Rows that are still waiting get an empty placeholder instead of a message.
 */
import './list.css';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { useEffect, useLayoutEffect, useState } from 'react';
import { getText } from '../../../shared/lang';
import type { SessionRecord } from '../../../shared/types';
import { RetryLink } from '../../../shared/widgets/retry-link';
import { Spinner } from '../../../shared/widgets/spinner';
import { store } from '../../store';
import { openMentioned } from '../mentioned';
import { openMenuByKey } from '../menu/by-key';
import { StickMsgs } from '../stuck';
import { switches } from '../switches';
import { copyMessages } from './copying';
import { followKeys } from './keys';
import { Marker, RefusedEditMarker } from './markers';
import { MessageRow } from './message-row';
import { Reading } from './reading';
import { Steady } from './steady';

/**
 * A retry is offered only when nothing is loading and no row is there; with 5 rows at hand a
 * failed load shows no error line.
 */
interface MessageListProps {
  /** The open conversation. Its id has to be the list's key too. */
  sessionData: Readonly<SessionRecord>;
  /** The first page is on its way. */
  msgListLoading?: boolean;
  /** Asks for the first page again. Given if it couldn't be loaded. */
  onRetry?(): void;
}

const Notice = ({ text }: { text: string }) => <p className="msg-tips history-bar">{text}</p>;

/**
 * Without isBottom it takes the default place, which serves both older messages and the first
 * page.
 */
const LoadingLine = ({ isBottom }: { isBottom: boolean }) => (
  <div className={classNames('history-loading', isBottom && 'is-bottom')} role="status">
    <Spinner />
    Loading...
  </div>
);

/** An empty list would say that nobody has written anything. */
const Failed = ({ onRetry }: { onRetry(): void }) => (
  <div className="history-loading" role="alert">
    {getText('messagePage.body.failed', '消息加载失败')}
    <RetryLink onClick={() => onRetry()} />
  </div>
);

interface MessagesProps extends Pick<MessageListProps, 'onRetry'> {
  reading: Reading;
  msgListLoading: boolean;
}

const Messages = observer(function Messages(props: MessagesProps) {
  const { reading, msgListLoading, onRetry } = props;
  const { place, loading, topUnread, bottomUnread } = reading;
  // These are read while rendering, so the observer draws again when one of them changes. A new
  // searchId also reruns the layout effect below, even if the rows stay the same.
  const { searchId, hisMsgsTopNoMore, isHisListMod } = store.state.message;
  const { rows } = reading;

  useEffect(() => place.watch(() => reading.look(true)), [place, reading]);
  // Whatever start returns is used by React as the cleanup, as with watch above, so both must go
  // on returning a function or nothing.
  useEffect(() => reading.start(), [reading]);
  // React has set the ref before effects run, so the box is normally there already. The check
  // covers a place without an element.
  useEffect(
    () => (place.box ? followKeys(place.box, reading.keyPressed) : undefined),
    [place, reading],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: also the rows may bring who is looked for
  useLayoutEffect(() => reading.drawn(), [reading, searchId, rows]);

  // All in one list, so that a message that becomes history stays the same element.
  const messages = rows.flatMap(({ key, id, showTime, isFirstNew, isWaiting }) => [
    isFirstNew && (
      <Notice key="history" text={getText('messagePage.body.bar', '——以上是历史消息——')} />
    ),
    isWaiting ? (
      <div key={key} className="waiting-row" />
    ) : (
      <MessageRow key={key} id={id} showTime={showTime} reading={reading} />
    ),
  ]);
  // Rows that are already at hand stay without a loading line unless the switch asks for one:
  // loading with 20 rows and the switch off gives false, with 0 rows true.
  const isFirstLoading =
    msgListLoading && (rows.length === 0 || Boolean(switches._wvq_show_msg_loading));

  // Markers and loading lines stand outside the scrolled element, so they don't move with the
  // messages. At each end a count above 0 goes first: with bottomUnread 3 the marker leads to the
  // arrived messages, with 0 in history mode it has no count and leads to the newest.
  return (
    <section className="im-content">
      <StickMsgs {...reading.conversation} />
      <div
        className="im-content-list"
        ref={place.setBox}
        role="log"
        aria-label={getText('messagePage.body.label', '消息')}
        aria-busy={loading !== null || isFirstLoading}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
        tabIndex={0}
        onScroll={reading.scrolled}
        onWheel={reading.turned}
        onKeyDown={reading.keyPressed}
        onPointerDown={({ nativeEvent }) => reading.pressed(nativeEvent)}
        onClick={(event) => {
          reading.clicked(event.nativeEvent);
          openMentioned(event);
        }}
        onContextMenuCapture={(event) => openMenuByKey(event, reading.showFound)}
        onCopy={({ nativeEvent }) => copyMessages(nativeEvent, reading.drawnMessages())}
      >
        <div className="im-content-sheet">
          <div>
            <Steady place={place}>
              {hisMsgsTopNoMore && !reading.drawnRows.hasHidden && (
                <Notice text={getText('messagePage.body.noMoreHistory', '已没有更多消息')} />
              )}
              {messages}
            </Steady>
          </div>
        </div>
      </div>
      {topUnread > 0 && (
        <Marker
          count={topUnread}
          onOpen={() => reading.toFirstUnread()}
          onClose={() => reading.closeTop()}
        />
      )}
      {topUnread === 0 && !isHisListMod && !msgListLoading && (
        <RefusedEditMarker id={reading.conversation.id} rows={rows} />
      )}
      {bottomUnread > 0 && (
        <Marker
          isBottom
          count={bottomUnread}
          onOpen={() => reading.toArrived()}
          onClose={() => reading.closeBottom()}
        />
      )}
      {bottomUnread === 0 && isHisListMod && <Marker isBottom onOpen={reading.goToNewest} />}
      {onRetry && !msgListLoading && rows.length === 0 && <Failed onRetry={onRetry} />}
      {(loading || isFirstLoading) && <LoadingLine isBottom={loading === 'bottom'} />}
    </section>
  );
});

/**
 * The messages of the open conversation. Gets the conversation's record, but doesn't observe it: it
 * changes with each message.
 */
export function MessageList({ sessionData, msgListLoading = false, onRetry }: MessageListProps) {
  // The initializer runs once per mount, so a later sessionData is ignored. Without the
  // conversation's id as key, the list would go on showing the previous conversation.
  const [reading] = useState(() => new Reading(sessionData));
  return <Messages reading={reading} msgListLoading={msgListLoading} onRetry={onRetry} />;
}

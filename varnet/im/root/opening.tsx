/*
 * Puts into words how the opening of a conversation goes. Both components read the same waiting
 * entry, and the state of the pane decides between them: a free pane on the messages tab carries
 * the words itself, otherwise a toast does. A failure ends the toast and is told in the pane.
 */
import { observer } from 'mobx-react';
import { useEffect } from 'react';
import { useReconnect } from '../../shared/answers/use-reconnect';
import { getText } from '../../shared/lang';
import { mainAction } from '../../shared/page';
import { foldAppId } from '../../shared/records';
import { RetryLink } from '../../shared/widgets/retry-link';
import { Spinner } from '../../shared/widgets/spinner';
import { toast } from '../../shared/widgets/toast';
import { awaited } from '../opener/waiting';
import { store } from '../store';

const openingText = (name: string): string =>
  name
    ? getText('openSession.opening', '正在打开“$0”...', [name])
    : getText('openSession.openingSome', '正在打开会话...');

function isPaneFree(): boolean {
  const { current, sessionInfo } = store.state.session;
  // The folded apps have no need of a record to fill the pane, so their id is never free.
  const isFree = current === null || (current !== foldAppId && !sessionInfo.has(current));
  return isFree && mainAction()?.mainInfo.currNavIsMsg() === true;
}

/**
 * Tells which conversation is being opened, in any tab. Where the pane is empty, `PaneWords` tells
 * it.
 */
export const OpeningNotice = observer(function OpeningNotice() {
  const waiting = awaited();
  const isShown = waiting?.isLong && !waiting.failure && !isPaneFree();
  const text = isShown ? openingText(waiting.name) : undefined;
  // What toast.loading returns becomes the cleanup, run when the text changes or goes.
  useEffect(() => (text ? toast.loading({ content: text }) : undefined), [text]);
  return null;
});

/**
 * What an empty pane says: which conversation is being opened, why it couldn't be, or what the user
 * can do.
 */
export const PaneWords = observer(function PaneWords() {
  const waiting = awaited();
  // Stands before the returns, since hooks must run in the same order on each render.
  useReconnect(() => waiting?.failure?.retry?.(), waiting?.failure?.retry !== undefined);
  if (waiting?.failure) {
    const { text, retry } = waiting.failure;
    return (
      <p role="alert">
        {text}
        {retry && <RetryLink onClick={retry} />}
      </p>
    );
  }
  if (waiting?.isLong) {
    return (
      <p role="status">
        <Spinner />
        {openingText(waiting.name)}
      </p>
    );
  }
  return <p>{getText('messagePage.none', '选择一个会话，开始聊天')}</p>;
});

/*
 * Chooses the single line of text under a conversation's name and asks for the data it lacks.
 * `lineOf` goes through the possible prefixes in a fixed order: a call for attention, a draft, the
 * read state, the count of a quiet conversation. If the read state can't be told because the
 * message isn't there, the line is shown without it and `isMissing` makes `useMessages` fetch. The
 * component observes the store, so the line can be worked out again when the answer arrives.
 */
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { kinds, strangersIn } from '../../../shared/messages';
import { foldGroupId } from '../../../shared/records';
import { beginningOf } from '../../../shared/values/beginning';
import { text as textOf } from '../../../shared/values/read';
import { store } from '../../store';
import { useWhoIs } from '../../store/use-who-is';
import type { SessionView } from '../../store/views';
import { isAsKnown } from '../../store/who-is';
import { countOf, isAtMe, isQuiet } from './badge';
import { isAwaitingReader, readStateOf, useMessages } from './read-state';

interface SummaryProps {
  row: SessionView;
  isActive: boolean;
  /** Not looked at yet, so nothing is fetched for it. */
  isNotView: boolean;
}

interface Line {
  prefix?: { text: string; title?: string; className?: string };
  text: string;
  isMissing?: boolean;
}

/**
 * Stricter than a test for truth: 1 and '1' count as on, while '0', 2 and undefined don't.
 */
const isOn = (flag: unknown): boolean => Number(flag) === 1;

/** Why the conversation calls for the user's attention, if it does. */
function callOf(row: SessionView): string | undefined {
  // Only one call is shown, so the order is a ranking: a row with both a mention and an emoji flag
  // shows the mention.
  if (isAtMe(row)) return getText('sessionPage.at', '[有人@我]');
  if (isOn(row.flags?.follow)) return getText('sessionPage.follow', '[特别关注]');
  if (isOn(row.flags?.emoji)) return getText('sessionPage.emoji', '[表情回复]');
  return undefined;
}

const shownText = ({ maxServerId = '', msgTxt = '' }: SessionView): string =>
  store.state.message.delMsgIds.has(maxServerId) ? '' : msgTxt;

/** The first that applies stands before the message. */
function lineOf({ row, isActive, isNotView }: SummaryProps): Line {
  const { id } = row;
  const text = shownText(row);
  const call = callOf(row);
  if (call) return { prefix: { text: call, className: 'is-call' }, text };

  // The draft of the open conversation is left out here, and an empty one falls through to the
  // next choice.
  const draft = isActive ? undefined : store.state.session.drafts.get(id)?.txt;
  if (draft) {
    const prefix = { text: getText('sessionList.draft', '[草稿]'), className: 'is-draft' };
    return { prefix, text: beginningOf(draft) };
  }

  // Null means that there is nothing to tell, and the count gets its turn. 'missing' can arise
  // only here, after calls and drafts have returned, so a row that shows one of those fetches
  // nothing for its read state.
  const readState = !isActive && !isNotView && isAwaitingReader(row) ? readStateOf(row) : null;
  if (readState && readState !== 'missing') return { prefix: readState, text };

  const isMissing = readState === 'missing';
  const count = countOf(row);
  // The count needs at least two messages: 1 adds no prefix, 2 does.
  if (!isQuiet(row) || id === foldGroupId || count <= 1) return { text, isMissing };
  return {
    prefix: { text: getText('sessionList.count', '[$0条]', [count]) },
    text,
    isMissing,
  };
}

/** The people in the line whose names aren't known from the server, to be asked for. */
function strangersOf({ type, msg }: SessionView): string[] {
  if (!msg) return [];
  // A tip names people in its content, so they are taken from there and its writer isn't looked
  // at.
  if (textOf(msg.r?.type) === ondrel.MESSAGE_TYPE_TIPS) return strangersIn(kinds.tip.read(msg));
  const { u: writer } = msg;
  const isNamed = type === ondrel.CONVERSATION_TYPE_GROUP && writer?.uid !== undefined;
  return isNamed && !isAsKnown(writer) ? [writer.uid ?? ''] : [];
}

/** One line that says what the conversation wants, and what was written last. */
export const Summary = observer(function Summary(props: SummaryProps) {
  const { prefix, text, isMissing = false } = lineOf(props);
  useMessages(props.row, isMissing, props.isNotView);
  // Hooks must run on each render, so a row that isn't in view passes an empty list instead of
  // skipping the call.
  useWhoIs(props.isNotView ? [] : strangersOf(props.row));
  return (
    <span className="one-line" title={shownText(props.row)}>
      {prefix && (
        <span className={prefix.className} title={prefix.title}>
          {prefix.text}
        </span>
      )}
      {prefix && ' '}
      {text}
    </span>
  );
});

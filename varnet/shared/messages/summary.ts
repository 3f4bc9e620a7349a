/*
 * Gives a message its one line. `messageFormat` finds the kind by the type in the body's root,
 * lets it read the content, and passes that to the kind's `summary` with the prefix from
 * `prefixOf`.
 */
import ondrel from 'ondrel';
import { withColon } from '../lang/punctuation';
import { foldAppId, foldGroupId } from '../records';
import { record, text } from '../values/read';
import { kindOf, type SummaryOptions } from './kinds';
import { lookUp, writerOf } from './kinds/kind';

function prefixOf(options: SummaryOptions): string {
  const { msg, id, sessionType } = options;
  // Stands before the check of the session type: a folded group would otherwise show the sender
  // instead of its own name.
  if (id === foldGroupId) return msg.originSesName ? withColon(msg.originSesName) : '';
  if (sessionType !== ondrel.CONVERSATION_TYPE_GROUP && id !== foldAppId) return '';
  return withColon(writerOf(options) || '-');
}

/** One line that tells what a message says. */
export function messageFormat(options: SummaryOptions): { type: string; text: string } {
  const { showTypePrefix = true } = options;
  // A message whose body couldn't be read still has its line.
  const msg = record(options.msg);
  const kind = kindOf(text(record(msg.r).type));
  const summary = kind.summary({
    ...options,
    msg,
    prefix: prefixOf({ ...options, msg }),
    content: kind.read(msg),
    // Without the type prefix the fallback name is used as it is, neither bracketed nor looked up.
    typeName: (name, key) => (showTypePrefix ? `[${lookUp(key, name)}]` : name),
  });
  return { type: kind.type, text: summary };
}

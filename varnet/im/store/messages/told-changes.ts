import { freshAnswers } from '../../../shared/answers/fresh-answers';
import type { MessageBody } from '../../../shared/types';
import { list, type Rec, record, text } from '../../../shared/values/read';

/** What notices have told of messages, by message id. */
export type Told = ReadonlyMap<string, MessageBody>;

type Listener = (id: string, msg: MessageBody) => void;

/** What a pull has brought, with what was told of it meanwhile. */
export function withTold(answer: Rec, told: Told): Rec {
  if (told.size === 0 || !answer.msg_list) return answer;
  const msg_list = list(answer.msg_list).map((entry) => {
    const msg = told.get(text(record(entry).srv_msg_id) ?? '');
    return msg ? { ...record(entry), msg } : entry;
  });
  return { ...answer, msg_list };
}

/**
 * Messages that notices have changed while answers were on their way. Such an answer may be older than the
 * notice: without this, what was recalled would be there again.
 */
export function toldChanges() {
  const listeners = new Set<Listener>();
  const { since, onNews } = freshAnswers();

  /** Tells of every change, until the result is called. */
  function onChange(listener: Listener): () => void {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }

  /** Answers with the changes told during the request. `request` gets them too, as they come. */
  async function listening<Answer>(
    request: (told: Told) => Promise<Answer>,
  ): Promise<{ answer: Answer; told: Told }> {
    const told = new Map<string, MessageBody>();
    const stop = onChange((id, msg) => told.set(id, msg));
    const answer = await request(told).finally(stop);
    return { answer, told };
  }

  return {
    onChange,
    listening,

    /** A notice has told a message's new text. `isReaction`: only its reactions have changed. */
    noteChange(id: string, msg: MessageBody, isReaction = false): void {
      for (const tell of listeners) tell(id, msg);
      onNews(isReaction ? 'reactions' : 'words', id);
    },

    /** For a change that the user makes: whether the words of the message were changed again since. */
    rewriting(id: string): () => boolean {
      const isOld = since(id);
      return () => isOld('words');
    },
  };
}

export type ToldChanges = ReturnType<typeof toldChanges>;

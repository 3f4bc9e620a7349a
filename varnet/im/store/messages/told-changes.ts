import { freshAnswers } from '../../../shared/answers/fresh-answers';
import type { MessageBody } from '../../../shared/types';
import { list, type Rec, record, text } from '../../../shared/values/read';

/** What notices have told of messages, by message id. */
export type Told = ReadonlyMap<string, MessageBody>;

type Listener = (id: string, msg: MessageBody) => void;

/** A pull's answer, with the changes that notices have told meanwhile. */
export function withTold(answer: Rec, told: Told): Rec {
  if (told.size === 0 || !answer.msg_list) return answer;
  const msg_list = list(answer.msg_list).map((entry) => {
    const msg = told.get(text(record(entry).srv_msg_id) ?? '');
    return msg ? { ...record(entry), msg } : entry;
  });
  return { ...answer, msg_list };
}

/**
 * Collects the changes of messages that notices tell while answers are on their way. Such an answer
 * may be older than the notice: without this, a recalled message would come back.
 */
export function toldChanges() {
  const listeners = new Set<Listener>();
  const { since, onNews } = freshAnswers();

  /** Calls the listener for each change. Answers how to stop. */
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

    /**
     * For a change that the user makes. Answers a test whether the message's text was changed again
     * since.
     */
    rewriting(id: string): () => boolean {
      const isOld = since(id);
      return () => isOld('words');
    },
  };
}

export type ToldChanges = ReturnType<typeof toldChanges>;

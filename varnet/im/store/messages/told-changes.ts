import { list, type Rec, record, text } from '../../../shared/read';
import type { MessageBody } from '../../../shared/types';

/**
 * Messages that notices have changed while pulls were on their way. Such a page may be older than the notice:
 * without this, what was recalled would be there again.
 */
export function toldChanges() {
  const running = new Set<Map<string, MessageBody>>();

  return {
    /** A notice says what a message is now. */
    noteChange(id: string, msg: MessageBody): void {
      for (const told of running) told.set(id, msg);
    },

    /** Answers what a pull brings, with what was told of it meanwhile. */
    async withToldChanges(pull: () => Promise<Rec>): Promise<Rec> {
      const told = new Map<string, MessageBody>();
      running.add(told);
      const answer = await pull().finally(() => running.delete(told));
      if (told.size === 0 || !answer.msg_list) return answer;
      const msg_list = list(answer.msg_list).map((entry) => {
        const msg = told.get(text(record(entry).srv_msg_id) ?? '');
        return msg ? { ...record(entry), msg } : entry;
      });
      return { ...answer, msg_list };
    },
  };
}

export type ToldChanges = ReturnType<typeof toldChanges>;

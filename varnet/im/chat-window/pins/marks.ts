import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import { isResSuccess } from '../../../shared/answers/answer';
import { Latest } from '../../../shared/answers/latest';
import { bodyOf } from '../../../shared/messages';
import { mainAction, mainState } from '../../../shared/page';
import { getAliasById } from '../../../shared/records';
import type { MessageBody, SessionRecord } from '../../../shared/types';
import { list, record, text } from '../../../shared/values/read';
import { store } from '../../store';

const PAGE = 20;

/** A message that somebody has marked for all members. */
export interface Mark {
  messageId: string;
  operator: string;
  /** Seconds. The next page begins after it. */
  time: string;
  /** Nothing when it is damaged. */
  msg?: MessageBody;
}

const isMarked = (msg?: MessageBody): boolean => text(record(msg?.r?.pin).action) === '1';

function readMark(value: unknown): Mark[] {
  const { message_id, operator_id, update_ts, message_info } = record(value);
  const messageId = text(message_id);
  if (!messageId) return [];
  const msg = bodyOf(text(message_info));
  if (!msg) console.warn('标记消息数据异常!', messageId);
  return [{ messageId, operator: text(operator_id) ?? '', time: text(update_ts) ?? '0', msg }];
}

/** The marks without those that were taken off, with what their messages say now. */
const changed = (marks: readonly Mark[], told: ReadonlyMap<string, MessageBody>): Mark[] =>
  marks
    .map((mark) => ({ ...mark, msg: told.get(mark.messageId) ?? mark.msg }))
    .filter(({ messageId, msg }) => !told.has(messageId) || isMarked(msg));

/** Asks for the names of unknown people, since each mark shows one. */
function meet(uids: readonly string[]): void {
  for (const uid of new Set(uids)) {
    const isKnown = getAliasById(uid) || mainState()?.userInfo.userInfo.has(uid);
    if (!isKnown) void mainAction()?.userInfo.getUserData(uid);
  }
}

/** The marked messages of a conversation, page by page. */
export class Marks {
  marks: readonly Mark[] = [];
  isLoading = true;
  isWhole = false;
  /** The newest request brought nothing, because it got no answer. */
  hasFailed = false;
  readonly #session: Pick<SessionRecord, 'id' | 'type'>;
  readonly #answers = new Latest();

  constructor({ id, type }: Pick<SessionRecord, 'id' | 'type'>) {
    this.#session = { id, type };
    makeObservable(this, {
      marks: observableRef,
      isLoading: observable,
      isWhole: observable,
      hasFailed: observable,
    });
  }

  /** Follows what others do with the messages, until the result is called. */
  start(): () => void {
    const { onChange } = store.action.message;
    const endChanges = onChange((id, msg) => {
      if (!this.marks.some(({ messageId }) => messageId === id)) return;
      runInAction(() => (this.marks = changed(this.marks, new Map([[id, msg]]))));
    });
    void this.reload();
    return () => {
      endChanges();
      this.#answers.stop();
    };
  }

  /** What comes after the last one. */
  readonly loadMore = (): Promise<void> => this.#load(this.marks.at(-1)?.time ?? '0');

  readonly reload = (): Promise<void> => {
    runInAction(() => (this.marks = []));
    return this.#load('0');
  };

  async remove({ messageId, msg }: Mark): Promise<void> {
    const { id: sesId } = this.#session;
    const counts = this.#answers.join();
    const request = { sesId, msgId: messageId, action: '0', msgData: msg ?? {} } as const;
    if (!(await store.action.message.pinMessage(request))) return;
    // Removes the mark even while more are being loaded.
    const left = this.marks.filter((mark) => mark.messageId !== messageId);
    runInAction(() => (this.marks = left));
    if (left.length === 0 && counts()) await this.reload();
  }

  async #load(ts: string): Promise<void> {
    runInAction(() => (this.isLoading = true));
    const { listening, getPinMsgs } = store.action.message;
    const asked = listening(() => getPinMsgs({ ...this.#session, ts, size: PAGE }));
    await this.#answers.use(asked, ({ answer, told }) => {
      const found = list(record(record(answer).datas).message_infos);
      const marks = changed(found.flatMap(readMark), told);
      runInAction(() => {
        this.isLoading = false;
        this.hasFailed = !isResSuccess(answer);
        // A page that didn't come can be asked for again.
        this.isWhole = !this.hasFailed && found.length < PAGE;
        this.marks = [...this.marks, ...marks];
      });
      meet(marks.map(({ operator }) => operator));
    });
  }
}

import { debounce } from 'lodash-es';
import { action, makeObservable, observable, reaction, runInAction } from 'mobx';
import ondrel from 'ondrel';
import { outcomeOf } from 'relvo';
import { codeOf } from '../../shared/answers/answer';
import { wait } from '../../shared/answers/wait';
import { bus, mainAction } from '../../shared/page';
import type { SessionRecord } from '../../shared/types';
import { store } from '../store';
import { hasInfo, isRobot, refreshInfo } from './info';

/** With this many messages on the screen, fetching newer ones can wait a moment. */
const ENOUGH = 10;
const SETTLED_MS = 3000;
const REBIRTH = 'pellinWebSocketRebirth';
const REBIRTH_MS = 300;

/** A conversation for as long as it is open: its record and its newest messages are kept up to date. */
export class OpenChat {
  /** The first page is on its way. */
  isLoading = false;
  /** Whether the server didn't give the first page. Only the user can ask for it again. */
  hasFailed = false;
  readonly #session: Pick<SessionRecord, 'id' | 'type'>;
  #isLeft = false;
  #isReported = false;

  constructor({ id, type }: Pick<SessionRecord, 'id' | 'type'>) {
    this.#session = { id, type };
    makeObservable(this, { isLoading: observable, hasFailed: observable, load: action });
  }

  start(): () => void {
    const { id, type } = this.#session;
    if (!hasInfo(type)) return () => {};
    this.#isLeft = false;
    void refreshInfo(id, this.#report);
    const reload = debounce(() => this.#reload(), REBIRTH_MS);
    bus()?.on(REBIRTH, reload);
    void this.load();
    // Asks again when the user comes back from another tab: there he wasn't told if the
    // conversation has ended.
    const stopWatching = reaction(
      () => mainAction()?.mainInfo.currNavIsMsg(),
      (isBack) => isBack && void refreshInfo(id, this.#report),
    );
    return () => {
      this.#isLeft = true;
      stopWatching();
      reload.cancel();
      bus()?.off(REBIRTH, reload);
    };
  }

  /** Fetches the newest messages. False when they are on their way already. */
  readonly load = async (byReconnect = false): Promise<false | undefined> => {
    const { id, type } = this.#session;
    if (!byReconnect) {
      if (this.isLoading) return false;
      const known = store.state.message.messageList.get(id)?.length ?? 0;
      if (known >= ENOUGH) await wait(SETTLED_MS);
    }
    if (this.#isLeft) return;
    const startedAt = performance.now();
    runInAction(() => (this.isLoading = true));
    const answer = await store.action.message.getFirstPageMsgs({ id, type, byReconnect });
    // Without a link it is asked for again as soon as there is one.
    const isWaiting = outcomeOf(answer) === 'notSent';
    runInAction(() => {
      this.isLoading = isWaiting;
      this.hasFailed = !isWaiting && codeOf(answer, 0) !== 0;
    });
    log(`first page of ${id}`, startedAt);
  };

  /** A robot hears that it was opened, once for each time. */
  readonly #report = (): void => {
    const { id } = this.#session;
    if (this.#isReported || !isRobot(id)) return;
    this.#isReported = true;
    void store.action.session.botReport(id);
  };

  /** The connection is back, and a page that was asked for before may never come. */
  async #reload(): Promise<void> {
    const { id, type } = this.#session;
    void this.load(true);
    void refreshInfo(id, this.#report);
    if (type !== ondrel.CONVERSATION_TYPE_GROUP) return;
    const startedAt = performance.now();
    await store.action.group.syncGroupMemberList(id);
    log(`members of ${id}`, startedAt);
  }
}

function log(what: string, startedAt: number): void {
  if (window._wvq_ws_log) console.log(`${what}: ${Math.round(performance.now() - startedAt)} ms`);
}

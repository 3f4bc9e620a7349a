import { getText } from '../../../shared/lang';
import { editableBody, kinds } from '../../../shared/messages';
import { bus } from '../../../shared/page';
import { RetryLink } from '../../../shared/widgets/retry-link';
import { toast } from '../../../shared/widgets/toast';
import { store } from '../../store';
import type { MessageItemHandle } from '../item';
import type { HistoryPages } from './paging';
import type { ReadingPlace } from './place';

const HIGHLIGHT_MS = 2000;
const RETRY_SECONDS = 5;
const HIGHLIGHT = 'msg-bubble-box-search';

const TIP_REASONS: Readonly<Record<string, () => string>> = {
  recallMsg: () => getText('messagePage.jump.recalled', '消息已撤回'),
  adminDestroyMsg: () => getText('messagePage.jump.destroyed', '消息已销毁'),
};

/** Why nobody can be shown a message, if that is so. */
function obstacle(id: string): string | undefined {
  const { delMsgIds, messageInfo } = store.state.message;
  if (delMsgIds.has(id)) return getText('messagePage.jump.deleted', '消息已删除');
  const { event = '' } = kinds.tip.read(messageInfo.get(id)?.msg ?? {});
  return TIP_REASONS[event]?.();
}

/** A refused edit lies at its message. Where nobody can get there, its words come to the editor. */
function takeRefusedWords(id: string): void {
  const refused = store.state.message.edits.get(id);
  // They don't belong into the edit of another message.
  if (refused?.stage !== 'refused' || window._msgInputCom?.state.modifyInfo) return;
  const onTaken = () => store.action.message.dropEdit(id);
  bus()?.emit('msgReedit', { ...editableBody(refused.msg), onTaken });
}

function tellObstacle(id: string, reason: string): void {
  const content = getText('messagePage.jump.failed', '无法定位到消息({reason})', { reason });
  toast.warning({ content, duration: 3, animate: true });
  takeRefusedWords(id);
}

/** The server says nothing of the message: the user stays where he is, and can try again. */
function tellFailure(retry: () => void): void {
  const close = toast.error({
    duration: RETRY_SECONDS,
    content: (
      <>
        {getText('error.serverError', '连接服务器失败，请检查网络后重试')}
        <RetryLink
          onClick={() => {
            close();
            retry();
          }}
        />
      </>
    ),
  });
}

interface JumpParts {
  items: ReadonlyMap<string, MessageItemHandle>;
  place: ReadingPlace;
  pages: HistoryPages;
}

/** Brings a message into view and marks it for a moment. */
export function messageJumps({ items, place, pages }: JumpParts) {
  let marked: Element | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  /**
   * The message whose page was loaded for a jump. If it still isn't drawn, it isn't loaded a second
   * time.
   */
  let loaded: string | undefined;
  /** The message that was shown last, until the user scrolls, clicks or types. */
  let found: string | undefined;

  function unmark(): void {
    clearTimeout(timer);
    marked?.classList.remove(HIGHLIGHT);
  }

  function highlight(item: Element): void {
    unmark();
    marked = item.querySelector('.msg-bubble-box');
    marked?.classList.add(HIGHLIGHT);
    timer = setTimeout(unmark, HIGHLIGHT_MS);
  }

  async function show(item: HTMLElement): Promise<void> {
    const { foldGid } = item.dataset;
    if (foldGid && item.classList.contains('folded')) {
      store.action.message.foldedMessageByGid(foldGid, false);
      await undefined; // it has its full height once the page has followed
    }
    place.show(item);
    highlight(item);
  }

  async function jump(id: string): Promise<void> {
    const { setSearchId } = store.action.message;
    setSearchId(null);
    const reason = obstacle(id);
    if (reason) return tellObstacle(id, reason);
    const item = items.get(id)?.$dom;
    const wasLoaded = loaded === id;
    loaded = undefined;
    if (item) {
      found = id;
      return show(item);
    }

    const isThere = wasLoaded ? false : await pages.around(id);
    if (isThere === 'failed') {
      tellFailure(() => setSearchId(id));
    } else if (isThere) {
      loaded = id;
      setSearchId(id);
    } else if (isThere === false) {
      // The server gave other messages instead, from some other time.
      store.action.message.clearHistoryMsgsList();
      tellObstacle(id, getText('messagePage.jump.missing', '消息不存在'));
    }
  }

  return {
    jump,
    /** Whether a jump is under way: the list must not scroll elsewhere meanwhile. */
    isPending: (): boolean => pages.isJumping() || store.state.message.searchId !== null,
    /** Brings back into view what the user has jumped to. Other than he, Tab may have scrolled since. */
    showFound(): HTMLElement | undefined {
      const item = items.get(found ?? '')?.$dom;
      if (item) place.show(item);
      return item ?? undefined;
    },
    leaveFound(): void {
      found = undefined;
    },
    /** Ends a jump when the user scrolls himself. */
    giveUp(): void {
      found = undefined;
      if (pages.isJumping()) pages.cancel();
      if (store.state.message.searchId !== null) store.action.message.setSearchId(null);
    },
    stop: unmark,
  };
}

/*
 * Lets page callbacks hold the window open, each bound under a fresh name that the host is told.
 * The host's notices come on a channel made of the prefix and that name. A refused binding is
 * taken back, while a refused release leaves the callback bound.
 */
import { closeNoticePrefix, type HostResult } from '../../channel';
import type { Link } from '../link';
import type { Send } from '../requester';

type Notified = () => void;

interface Block {
  id: string;
  stopListening: () => void;
}

const failure = (errMsg: string): HostResult => ({ errCode: -1, errMsg });

/** Lets the page hold its window open and hear of each attempt to close it. */
export function makeCloseBlocks(link: Link, send: Send, nextName: () => string) {
  const _BC_Map = new Map<Notified, Block>();

  return {
    async onBeforeClose(cbk: Notified): Promise<HostResult> {
      if (typeof cbk !== 'function') return failure('回调参数错误！');
      if (_BC_Map.has(cbk)) return failure('不可重复绑定同一个回调！');
      const id = nextName();
      const block = { id, stopListening: link.listen(closeNoticePrefix + id, () => cbk()) };
      // Stored before the host answers, so that a second binding of the same callback during the
      // wait is refused.
      _BC_Map.set(cbk, block);
      const answer = (await send('onBeforeClose', id)) as HostResult;
      if (answer?.errCode !== 0) forget(cbk, block);
      return answer;
    },

    async offBeforeClose(cbk: Notified): Promise<HostResult> {
      if (typeof cbk !== 'function') return failure('回调参数错误！');
      const block = _BC_Map.get(cbk);
      if (!block) return failure('回调未绑定！');
      const answer = (await send('offBeforeClose', block.id)) as HostResult;
      if (answer?.errCode === 0) forget(cbk, block);
      return answer;
    },

    async clearBeforeClose(): Promise<HostResult> {
      for (const [cbk, block] of _BC_Map) forget(cbk, block);
      return (await send('clearBeforeClose')) as HostResult;
    },
  };

  function forget(cbk: Notified, block: Block): void {
    block.stopListening();
    // While an answer was awaited, the callback may have been cleared and bound again; the newer
    // block must then stay.
    if (_BC_Map.get(cbk) === block) _BC_Map.delete(cbk);
  }
}

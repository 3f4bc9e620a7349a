import { reaction } from 'mobx';
import { useEffect, useState } from 'react';
import { isResSuccess } from '../../shared/answers/answer';
import { fromHere } from '../../shared/answers/here';
import { useLatest } from '../../shared/answers/latest';
import { overdue } from '../../shared/answers/overdue';
import { useReconnect } from '../../shared/answers/use-reconnect';
import { getText } from '../../shared/lang';
import { bus, mainAction } from '../../shared/page';
import { im } from '../../shared/page/event-names';
import { pageParams } from '../../shared/values/address';
import type { Rec } from '../../shared/values/read';
import { toast } from '../../shared/widgets/toast';
import { store } from '../store';

/** "def": the first load. "use": the user asks for it. Anything else: after a broken connection. */
type Reason = 'def' | 'use' | undefined;

declare global {
  interface Window {
    _wvq_ws_log?: unknown;
    /** Shows each load of the list, also over its rows. */
    _wvq_show_ses_loading?: unknown;
  }
}

window._wvq_show_ses_loading = 0;

const WHY: Readonly<Record<string, string>> = { use: 'by the user', def: 'for the first time' };

/** Why the list is still the one of before. */
function tellFailure(): void {
  toast.error({ content: getText('sessionList.failed', '会话加载失败'), duration: 3 });
}

/** A conversation named in the page's address is opened, if nobody has chosen another; then others may open theirs. */
function announceList(mayOpen: boolean): void {
  const sessionId = pageParams.toconv_id || pageParams.touid;
  const type = pageParams.toconv_type;
  if (sessionId && mayOpen) bus()?.emit(im.createSession, { sessionId, type: type || undefined });
  void window._zx_funs?.sessionListReady();
}

/** Loads the list at the start, after each broken connection and when the user asks for it, until it is here. */
export function useSessionList() {
  const [isLoading, setLoading] = useState(true);
  const [hasFailed, setFailed] = useState(false);
  const latest = useLatest();

  const [refresh] = useState(() => async (reason?: Reason): Promise<boolean> => {
    const isWanted = latest.join();
    const isStillHere = fromHere();
    const isAsked = reason === 'use';
    const start = performance.now();
    const log = (...words: unknown[]) =>
      window._wvq_ws_log && console.log('conversations', ...words);
    log('load', WHY[reason ?? ''] ?? 'after a broken connection');
    setLoading(true);
    const query = { isIgnoreUc: isAsked, isUserRefresh: isAsked };
    async function load(): Promise<Rec> {
      const answer = await store.action.session.getSessionList(query);
      if (isWanted()) setFailed(!isResSuccess(answer));
      return answer;
    }
    let isLoaded = false;
    try {
      isLoaded = isResSuccess(await overdue.ask('conversations', load));
    } finally {
      log('loaded in', Math.round(performance.now() - start), 'ms');
      if (isWanted()) {
        setLoading(false);
        if (isAsked && !isLoaded) tellFailure();
        if (reason === 'def') announceList(isStillHere());
      }
    }
    return isLoaded;
  });

  useEffect(() => {
    void refresh('def');
    return reaction(
      () => store.computed.session.unMarkNumber,
      (count) => mainAction()?.mainInfo.setMarkNumber(count),
      { fireImmediately: true },
    );
  }, [refresh]);
  useReconnect(() => void refresh());

  return { isLoading, hasFailed, refresh };
}

/*
 * Works out the address of a message's file, asking the server when the message comes into view
 * and again after a failure. The answer becomes a Lookup, which is kept in the hook's state and,
 * if there is a messageId, merged into the stored message. The address itself is chosen anew on
 * each render from what is known by then.
 */
import { useRef, useState } from 'react';
import { codeOf } from '../../../../shared/answers/answer';
import { useLatest } from '../../../../shared/answers/latest';
import { useReconnect } from '../../../../shared/answers/use-reconnect';
import type { FileContent } from '../../../../shared/messages';
import { mainAction, mainState } from '../../../../shared/page';
import { verifyFileUrl } from '../../../../shared/shared-utils';
import { number, type Rec, text } from '../../../../shared/values/read';
import { store } from '../../../store';
import { isOurs } from '../../../store/links';
import { useLazyLoad } from '../../item';
import { useLater } from '../../use-later';

const RETRY_MS = 500;

interface Lookup {
  url?: string;
  /** Nobody knows where the file is. */
  fileError?: boolean;
  /** The server asks to wait, for so many seconds. */
  fileErrorTimeout?: boolean;
  fileErrorTime?: number;
}

interface FileSource {
  file: Pick<FileContent, 'mid' | 'url'>;
  /** Who has sent it. */
  fuid?: string;
  /** The message that is told where its file is. */
  messageId?: string;
  lastUrl?: string;
  /** Whether the address isn't needed yet. */
  isHeld?: boolean;
}

/**
 * An address counts only with code 0. Otherwise a time_remaining of 30 gives a wait of 30 seconds,
 * and an answer without that field is an error.
 */
function outcome(answer: Rec): Lookup {
  const url = text(answer.url);
  if (url && codeOf(answer) === 0) return { url };
  const { time_remaining } = answer;
  if (time_remaining === undefined) return { fileError: true };
  return { fileErrorTimeout: true, fileErrorTime: number(time_remaining) };
}

/** Finds out where a file is once its message has come into view. */
export function useFileAddress({ file, fuid, messageId, lastUrl, isHeld }: FileSource) {
  const { mid, url: given = '' } = file;
  const [lookup, setLookup] = useState<Lookup>({});
  const isAsked = useRef(false);
  const latest = useLatest();

  // The stored message is merged, not replaced, so both flags are written as false first;
  // otherwise an error from an earlier attempt would outlast a later success.
  function keep(found: Lookup): void {
    setLookup(found);
    const fresh = { fileError: false, fileErrorTimeout: false, ...found };
    if (messageId) store.action.message.mergeMsgInfo(messageId, fresh);
  }

  // isAsked is set before the request, so that the lazy load can't ask twice, and stays set only
  // if an address was found. Clearing the lookup drops the old error while the new answer is
  // awaited.
  function ask(cachePriority: boolean): void {
    const getFile = mainAction()?.file.getFile;
    if (!mid || !fuid || !getFile) return;
    isAsked.current = true;
    setLookup({});
    void latest.use(getFile({ fuid, fid: mid, cachePriority }), (answer) => {
      const found = outcome(answer);
      isAsked.current = found.url !== undefined;
      keep(found);
    });
  }

  useLazyLoad(() => {
    if (!isAsked.current && !isHeld && !lookup.fileError && !lookup.fileErrorTimeout) ask(true);
  });

  // Without a connection the server couldn't answer.
  const askAgain = useLater(() => ask(false), RETRY_MS);
  useReconnect(askAgain, lookup.fileError === true);

  // The order is the precedence: the first entry that verifyFileUrl lets through wins. The
  // message's own address takes part only if isOurs accepts it.
  const known = [
    isOurs(given) ? given : '',
    lookup.url,
    lastUrl,
    mainState()?.file.fileInfo.get(mid ?? ''),
  ];
  const address =
    known.map((one) => verifyFileUrl(one)).find(Boolean) ??
    (mid && mainAction()?.file.getFileUrlByFid(mid)) ??
    '';
  return { address, lookup, ask, askAgain };
}

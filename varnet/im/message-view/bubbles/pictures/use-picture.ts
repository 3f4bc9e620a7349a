import { useEffect, useRef, useState } from 'react';
import { codeOf, reasonOf } from '../../../../shared/answers/answer';
import { useLatest } from '../../../../shared/answers/latest';
import { useReconnect } from '../../../../shared/answers/use-reconnect';
import type { ImageContent } from '../../../../shared/messages';
import { mainState } from '../../../../shared/page';
import { useLazyLoad } from '../../item';
import { findPicture, knownAddress } from '../../preview/picture-address';
import { useLater } from '../../use-later';

interface PictureSource {
  image: ImageContent;
  /** Who has sent it. */
  fuid?: string;
  isMoving: boolean;
  /** Where it was when it was last shown. */
  lastUrl?: string;
  /** The picture itself, while it is being sent. */
  file?: File | null;
  /** It isn't on the server yet. */
  isHeld?: boolean;
  /** How soon it is asked for again. */
  retryMs: number;
  /** Whether a refusal with a reason is final. */
  takesNo?: boolean;
}

type Stage =
  | 'waiting'
  | 'asking'
  /** Loads from an address that was known, which may have run out. */
  | 'known'
  /** Loads from the address that the server has just given. */
  | 'found'
  | 'shown'
  /** Nobody has answered. */
  | 'unanswered'
  | 'gone';

interface Picture {
  stage: Stage;
  url: string;
  /** Why the server doesn't give it. */
  refusal?: string;
}

const ABSENT: readonly Stage[] = ['asking', 'unanswered', 'gone'];

/** An own picture stays as it is on the screen: nothing blinks when it has arrived on the server. */
function useLocalAddress(file: File | null | undefined): string | undefined {
  const [address] = useState(() => (file ? URL.createObjectURL(file) : undefined));
  useEffect(() => () => void (address && URL.revokeObjectURL(address)), [address]);
  return address;
}

/** Loads a picture when its message comes into view, and again after the connection was lost. */
export function usePicture(source: PictureSource) {
  const { image, fuid, isMoving, lastUrl, file, isHeld, retryMs, takesNo } = source;
  const { mid } = image;
  const local = useLocalAddress(file);
  const [picture, setPicture] = useState<Picture>(() =>
    local ? { stage: 'shown', url: local } : { stage: 'waiting', url: '' },
  );
  const { stage, refusal } = picture;
  const latest = useLatest();

  function ask(fromCache: boolean): void {
    setPicture({ stage: mid ? 'asking' : 'gone', url: '' });
    if (!mid) return;
    const isThumbnail = !isMoving && !mainState()?.mainInfo.imgDisOriginal;
    const answer = findPicture({ fid: mid, fuid, isThumbnail, fromCache });
    void latest.use(answer, ({ url, ...found }) => {
      const reason = codeOf(found.answer) > 0 ? reasonOf(found.answer) : '';
      if (url) setPicture({ stage: 'found', url });
      else setPicture({ stage: reason ? 'gone' : 'unanswered', url: '', refusal: reason });
    });
  }

  useLazyLoad(() => {
    if (isHeld || (stage !== 'waiting' && stage !== 'unanswered')) return;
    const url = lastUrl || (mid && knownAddress(mid));
    if (url && stage === 'waiting') setPicture({ stage: 'known', url });
    else ask(true);
  });

  const retry = useLater(() => {
    if (!isHeld && ABSENT.includes(stage) && !(takesNo && refusal)) ask(false);
  }, retryMs);
  useReconnect(retry);

  // An edited message may hold another picture in the same place.
  const lastMid = useRef(mid);
  useEffect(() => {
    const isOther = lastMid.current && lastMid.current !== mid;
    lastMid.current = mid;
    if (isOther && stage !== 'waiting') ask(true);
  });

  return {
    picture,
    retry,
    onLoad: () => setPicture((now) => ({ ...now, stage: 'shown' })),
    onError: () => (stage === 'known' ? ask(false) : setPicture({ stage: 'gone', url: '' })),
  };
}

import { useEffect, useState } from 'react';
import { useLatest } from '../../../../shared/answers/latest';
import { useReconnect } from '../../../../shared/answers/use-reconnect';
import { imgDefault, imgError } from '../../../../shared/app-config/constants';
import { getImg, type Size } from '../../../../shared/shared-utils/images';

interface Loaded {
  url: string;
  /** Absent for a picture that can't be shown. */
  natural?: Size;
}

const absolute = (url: string): string => new URL(url, location.href).href;
const PLACEHOLDERS = [imgDefault, imgError].map(absolute);

const isPlaceholder = (url: string): boolean => PLACEHOLDERS.includes(absolute(url));

/** The newest picture that has loaded: the one before it stays until then. */
export function useLoaded(url: string): { shown: Loaded | undefined; isLoading: boolean } {
  const [shown, setShown] = useState<Loaded>();
  const latest = useLatest();
  /** Counts the times that the connection came back while nothing could be shown. */
  const [turn, setTurn] = useState(0);
  useReconnect(() => setTurn(turn + 1), shown !== undefined && !shown.natural);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each turn loads it anew
  useEffect(() => {
    const load = url && !isPlaceholder(url) ? getImg(url) : Promise.resolve(undefined);
    const answer = load.catch(() => undefined);
    void latest.use(answer, (natural) => setShown({ url, natural }));
  }, [url, turn, latest]);
  return { shown, isLoading: shown?.url !== url };
}

import { useEffect, useState } from 'react';
import zxFuns from '../../../../shared/host/zx-funs';
import { bus, mainState } from '../../../../shared/page';
import type { DownloadInfo } from '../../../../shared/types';

/** How long "starting" stays on the screen when the first progress comes at once. */
const SEEN_MS = 200;
/** The host gives up a download that hasn't begun by then. */
const START_MS = 10_000;

/** How far a file has come to this machine. For observers. */
export const downloadOf = (fid = ''): DownloadInfo | undefined =>
  mainState()?.file.downingInfo.get(fid) ?? mainState()?.file.downloadInfo.get(fid);

/** Whether the host was asked to fetch the file and hasn't begun; `onDownload` hears of each request. */
export function useStartingDownload(fid: string | undefined, onDownload: () => void): boolean {
  const [isStarting, setStarting] = useState(false);
  useEffect(() => {
    if (!fid) return;
    const begin = () => {
      setStarting(zxFuns.isDesktop);
      onDownload();
    };
    const end = () => setStarting(false);
    return bus()?.listen({ [`fileMsgDownload${fid}`]: begin, [`download_done_${fid}`]: end });
  });

  const hasBegun = downloadOf(fid) !== undefined;
  useEffect(() => {
    if (!isStarting) return;
    const timer = setTimeout(() => setStarting(false), hasBegun ? SEEN_MS : START_MS);
    return () => clearTimeout(timer);
  }, [isStarting, hasBegun]);
  return isStarting;
}

import { useRef, useState } from 'react';
import { useLatest } from '../../../../shared/answers/latest';
import { useReconnect } from '../../../../shared/answers/use-reconnect';
import { mainAction, mainState } from '../../../../shared/page';
import { verifyFileUrl } from '../../../../shared/shared-utils';
import { text } from '../../../../shared/values/read';
import { useLazyLoad } from '../../item';
import { useLater } from '../../use-later';

const RETRY_MS = 500;

export interface MediaFile {
  fid?: string;
  /** Who has sent it. */
  fuid?: string;
  /** 1 for the still of a film, 0 for the film; voices have one form only. */
  preview?: 0 | 1;
}

const keyOf = ({ fid = '', preview }: MediaFile): string =>
  preview === undefined ? fid : `${fid}_${preview}`;

/** The media file's known address, or an empty text if it has expired. For observers. */
export const knownMedia = (file: MediaFile): string =>
  verifyFileUrl(mainState()?.file.fileInfo.get(keyOf(file)));

/** Asks the server for the media file's address; empty if there is none. */
export async function findMedia(file: MediaFile, fromCache: boolean): Promise<string> {
  const { fid, fuid, preview } = file;
  const getFile = mainAction()?.file.getFile;
  if (!fid || !fuid || !getFile) return '';
  const query = { fid, fuid, ...(preview !== undefined && { preview }), cachePriority: fromCache };
  const ask = async () => text((await getFile(query)).url) ?? '';
  const url = await ask();
  // Requests for one file share their answer, also for its other form. Then this form is asked for
  // again.
  return url && !mainState()?.file.fileInfo.get(keyOf(file)) ? ask() : url;
}

/** Finds out where a voice or film is once its message has come into view. For observers. */
export function useMediaAddress(file: MediaFile) {
  const { fid, fuid } = file;
  const [hasError, setError] = useState(false);
  /**
   * Counts the server's answers, so that a film or voice that broke off loads again, even from the
   * same address.
   */
  const [turn, setTurn] = useState(0);
  const isAsked = useRef(false);
  const latest = useLatest();
  const url = knownMedia(file);

  async function ask(fromCache: boolean): Promise<string> {
    if (!fid || !fuid) return '';
    isAsked.current = true;
    let found = '';
    await latest.use(
      findMedia(file, fromCache).catch(() => ''),
      (address) => {
        found = address;
        setError(!address);
        setTurn((last) => last + 1);
      },
    );
    return found;
  }

  useLazyLoad(() => {
    if (!isAsked.current && !url) void ask(true);
  });
  const retry = useLater(() => void ask(false), RETRY_MS);
  useReconnect(retry, hasError);

  return { url, turn, hasError, retry, ask, fail: () => setError(true) };
}

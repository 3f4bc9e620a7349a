import { mainAction, mainState } from '../../../shared/page';
import { verifyFileUrl } from '../../../shared/shared-utils';
import { type Rec, text } from '../../../shared/values/read';

/** The large thumbnail; without it the picture itself is meant. */
const THUMBNAIL = 'l';

interface Asked {
  fid: string;
  /** Who has sent it. */
  fuid?: string;
  isThumbnail?: boolean;
  /** The address that is known may do. */
  fromCache: boolean;
}

interface Found {
  url: string;
  answer: Rec;
}

const formsOf = (fid: string) => [fid, `${fid}_${THUMBNAIL}`];

/** An address under which the picture was found before, in whatever size. */
export function knownAddress(fid: string): string {
  const addresses = mainState()?.file.fileInfo;
  const found = formsOf(fid).map((key) => verifyFileUrl(addresses?.get(key)));
  return found.find(Boolean) ?? '';
}

/** Asks the file server where the picture lies. */
export async function findPicture({ fid, fuid, isThumbnail, fromCache }: Asked): Promise<Found> {
  const getFile = mainAction()?.file.getFile;
  const query = {
    fuid,
    fid,
    cachePriority: fromCache,
    ...(isThumbnail && { image_type: THUMBNAIL }),
  };
  const ask = async (): Promise<Found> => {
    const answer: Rec = (await getFile?.(query)) ?? {};
    return { url: text(answer.url) ?? '', answer };
  };
  const found = await ask();
  const key = isThumbnail ? `${fid}_${THUMBNAIL}` : fid;
  // Requests for one picture share their answer, also for its other size. Then this size is asked
  // for again.
  return found.url && !mainState()?.file.fileInfo.get(key) ? ask() : found;
}

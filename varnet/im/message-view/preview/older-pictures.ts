import { kinds } from '../../../shared/messages';
import { list, number, type Rec, record, text } from '../../../shared/read';
import { search } from '../../store/records/search';
import { bodyOf } from '../body-text';
import type { PictureEntry } from './pictures';

const PAGE = 10;

export type Direction = 'up' | 'down';

export interface PicturePage {
  pictures: PictureEntry[];
  /** Nothing lies beyond it. */
  isLast: boolean;
}

interface Place {
  sessionId: string;
  sessionType: string;
  /** The message to go on from. */
  msgId: string;
  dir: Direction;
}

function picturesIn(hit: Rec): PictureEntry[] {
  const items = list(bodyOf(text(hit.msg_body))?.dt).map(record);
  return items.flatMap(({ img }) => {
    const fid = text(record(img).mid);
    return fid ? [{ fid, msgId: text(hit.svr_msg_id), fuid: text(hit.from_uid) }] : [];
  });
}

/** The pictures before or after a message of a conversation, oldest first. */
export async function nextPictures(place: Place): Promise<PicturePage> {
  const answer = await search({
    ...place,
    ...{ size: PAGE, msgType: [kinds.image.type, kinds.mixed.type], dontReqAvatarUrl: true },
  });
  const { count, total, hits } = record(answer.datas);
  const found = list(hits).map(record);
  if (place.dir === 'up') found.reverse();
  // Without an answer that says so, there may be more.
  const isLast = total !== undefined && number(total) <= number(count);
  return { pictures: found.flatMap(picturesIn), isLast };
}

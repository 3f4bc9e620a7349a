import { bodyOf, pictureTypes } from '../../../shared/messages';
import { list, number, type Rec, record, text } from '../../../shared/values/read';
import { store } from '../../store';
import { search } from '../../store/records/search';
import type { PictureEntry } from './pictures';

const PAGE = 10;

export type Direction = 'up' | 'down';

interface PicturePage {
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

/** What the user has deleted on this device doesn't come back in the viewer. */
const isThere = ({ msgId = '' }: PictureEntry): boolean =>
  !store.state.message.delMsgIds.has(msgId);

/** The pictures before or after a message of a conversation, oldest first. */
export async function nextPictures(place: Place): Promise<PicturePage> {
  const answer = await search({
    ...place,
    size: PAGE,
    msgType: pictureTypes,
    dontReqAvatarUrl: true,
  });
  const { count, total, hits } = record(answer.datas);
  const found = list(hits).map(record);
  if (place.dir === 'up') found.reverse();
  // Without an answer that says so, there may be more.
  const isLast = total !== undefined && number(total) <= number(count);
  const pictures = found.flatMap(picturesIn).filter(isThere);
  const msgId = text((place.dir === 'up' ? found[0] : found.at(-1))?.svr_msg_id);
  // A page may hold nothing to show: the user would ask for it again and again.
  const isEmpty = pictures.length === 0 && !isLast && msgId !== undefined && msgId !== place.msgId;
  return isEmpty ? nextPictures({ ...place, msgId }) : { pictures, isLast };
}

import ondrel from 'ondrel';
import { kinds } from '../../../shared/messages';
import { mainIo } from '../../../shared/page';
import { list, number, type Rec, record, text } from '../../../shared/read';
import { getCurrTs } from '../../../shared/shared-utils';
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

function search({ sessionId, sessionType, msgId, dir }: Place): Promise<Rec> | undefined {
  const facade = mainIo()?.search;
  const query = {
    ...{ size: PAGE, from: 0, keyword: '', svr_msg_id: msgId, up: String(dir === 'up') },
    ...{ msg_type: [kinds.image.type, kinds.mixed.type].join(), search_all_url: true },
    ...{ start_time: 0, finish_time: getCurrTs(), dontReqAvatarUrl: true },
  };
  return sessionType === ondrel.CONVERSATION_TYPE_SINGLE
    ? facade?.GoSearchSingleMsg({ ...query, to_uid: sessionId })
    : facade?.GoSearchGroupMsg({ ...query, gid: sessionId });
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
  const answer = await search(place)?.catch(() => undefined);
  if (!answer) return { pictures: [], isLast: true };
  const { count, total, hits } = record(answer.datas);
  const found = list(hits).map(record);
  if (place.dir === 'up') found.reverse();
  // Without an answer that says so, there may be more.
  const isLast = total !== undefined && number(total) <= number(count);
  return { pictures: found.flatMap(picturesIn), isLast };
}

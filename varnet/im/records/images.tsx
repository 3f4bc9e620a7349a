import dayjs from 'dayjs';
import { groupBy } from 'lodash-es';
import { getText } from '../../shared/lang';
import { allItems, type ImageContent, kinds } from '../../shared/messages';
import { bus, loginText } from '../../shared/page';
import { Guard } from '../../shared/widgets/guard';
import type { RecordHit } from '../store/records';
import { type HitProps, menuOf, ToContext } from './hit';
import { RecordImageTile } from './image-tile';
import type { ResultsProps } from './results';

const TILES = '.chat_record_img_item img[data-fid][data-fuid]';

/** Today, this week, or the month. A week that began last month belongs to its months. */
function labelOf(seconds: string | number, now = dayjs()): string {
  const time = dayjs(Number(seconds) * 1000);
  const sunday = (day: dayjs.Dayjs) => day.date() - day.day();
  if (time.isSame(now, 'day')) return getText('records.today', '今天');
  if (time.isSame(now, 'month') && sunday(time) === sunday(now)) {
    return getText('records.thisWeek', '本周');
  }
  return getText('records.month', '$0年$1月', [time.format('YYYY'), time.format('MM')]);
}

type Picture = ImageContent & { mid: string };

const picturesIn = ({ msg_body }: RecordHit): Picture[] =>
  allItems(msg_body).flatMap((item) => {
    if (item.key !== 'img') return [];
    const picture = kinds.image.read({ client_dt: [item] });
    return picture.mid ? [{ ...picture, mid: picture.mid }] : [];
  });

function open({ hit, session }: HitProps, { mid: fid, width, height }: Picture): void {
  const originUrl = loginText('imgUrlPrefix') + encodeURIComponent(fid);
  bus()?.emit('openPicPreview', {
    width,
    height,
    sessionId: session.id,
    sessionType: session.type,
    imgs: [{ fid, fuid: hit.from_uid, msgId: hit.svr_msg_id, originUrl }],
    defFid: fid,
    imgsSelector: TILES,
  });
}

const Tiles = ({ hit, session }: HitProps) =>
  picturesIn(hit).map((picture, index) => (
    <li
      // biome-ignore lint/suspicious/noArrayIndexKey: a message can hold a picture twice
      key={index}
      className="chat_record_img_item"
      {...menuOf({ hit, session })}
    >
      <button
        type="button"
        title={getText('records.openPicture', '在图片查看器中打开')}
        onClick={() => open({ hit, session }, picture)}
      >
        <RecordImageTile picture={picture} hit={hit} session={session} />
      </button>
      <ToContext hit={hit} session={session} />
    </li>
  ));

/** What was found, as pictures. */
export const RecordImageGrid = ({ hits, session }: ResultsProps) =>
  Object.entries(groupBy(hits, ({ send_time }) => labelOf(send_time))).map(([label, found]) => (
    <section key={label} className="record-images">
      <h4>{label}</h4>
      <ul>
        {found.map((hit) => (
          <Guard key={hit.svr_msg_id} of={hit}>
            <Tiles hit={hit} session={session} />
          </Guard>
        ))}
      </ul>
    </section>
  ));

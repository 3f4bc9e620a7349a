import dayjs from 'dayjs';
import { getText } from '../../shared/lang';
import {
  beginningOf,
  encodeHTML,
  getHighKws,
  highlightMsgHtmlKeyword,
  innerHtml,
  kinds,
} from '../../shared/messages';
import { nameOf } from '../../shared/records';
import { fileSizeFromat } from '../../shared/shared-utils';
import { FileIcon } from '../../shared/widgets/file-icon';
import { Guard } from '../../shared/widgets/guard';
import { goToMessage } from './go-to';
import { type HitProps, menuOf } from './hit';
import type { ResultsProps } from './results';

function timeOf(seconds: string): string {
  const time = dayjs(Number(seconds) * 1000);
  return time.format(time.isSame(dayjs(), 'day') ? 'HH:mm' : 'YYYY/MM/DD');
}

function FileRow({ hit, session, keyword }: HitProps & { keyword: string }) {
  const { name, ext, size } = kinds.file.read(hit.msg_body);
  const shown = beginningOf(name);
  const marked = highlightMsgHtmlKeyword(encodeHTML(shown), getHighKws(hit, keyword));
  return (
    <li {...menuOf({ hit, session })}>
      <button type="button" onClick={() => goToMessage(session, hit.svr_msg_id)}>
        <FileIcon ext={ext?.toLowerCase()} />
        <span className="name-and-note">
          <span
            className="one-line"
            title={shown}
            // biome-ignore lint/security/noDangerouslySetInnerHtml: the name has been escaped
            dangerouslySetInnerHTML={innerHtml(marked)}
          />
          <small>{fileSizeFromat(size)}</small>
        </span>
        <small>
          {timeOf(hit.send_time)}
          <span className="one-line">
            {getText('records.from', '来自：')}
            {nameOf(hit.from_uid, hit.msg_body.u?.n)}
          </span>
        </small>
      </button>
    </li>
  );
}

/** What was found, as files. */
export const RecordFileList = ({ hits, session, keyword }: ResultsProps) => (
  <ul className="record-files">
    {hits.map((hit) => (
      <Guard key={hit.svr_msg_id} of={hit}>
        <FileRow hit={hit} session={session} keyword={keyword} />
      </Guard>
    ))}
  </ul>
);

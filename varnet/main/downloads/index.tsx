import { observer } from 'mobx-react';
import { getText } from '../../shared/lang';
import { store } from '../store';
import { DownloadRecord } from './record';
import './downloads.css';

/** What this client has downloaded, and what is on its way. */
export const DownloadRecords = observer(function DownloadRecords() {
  const { downingInfo, downloadInfo } = store.state.file;
  // A file that is downloaded once more shows its progress, not what became of it before.
  const records = [...new Map([...downloadInfo, ...downingInfo])].sort(
    ([, one], [, other]) => other.ts - one.ts,
  );
  if (records.length === 0) {
    return <p className="download-none">{getText('downloads.none', '暂无下载记录')}</p>;
  }
  return (
    <ul className="download-records">
      {records.map(([fid, info]) => (
        <DownloadRecord key={fid} fid={fid} info={info} />
      ))}
    </ul>
  );
});

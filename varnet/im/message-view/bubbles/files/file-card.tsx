import './files.css';
import type { ReactNode } from 'react';
import {
  beginningOf,
  encodeHTML,
  highlightMsgHtmlKeyword,
  innerHtml,
} from '../../../../shared/messages';
import { fileSizeFromat } from '../../../../shared/shared-utils';
import { FileIcon } from '../../../../shared/widgets/file-icon';

interface FileCardProps {
  name: string;
  ext?: string;
  size: number;
  keyword?: string[];
  /** What can be done with it, or what happens to it. */
  children: ReactNode;
}

export function FileCard({ name, ext, size, keyword, children }: FileCardProps) {
  const shown = beginningOf(name);
  return (
    <div className="card-line">
      <FileIcon ext={ext} />
      <div>
        <div
          className="one-line"
          title={shown}
          // biome-ignore lint/security/noDangerouslySetInnerHtml: escaped here
          dangerouslySetInnerHTML={innerHtml(highlightMsgHtmlKeyword(encodeHTML(shown), keyword))}
        />
        <small className="file-actions">
          <span>{fileSizeFromat(size)}</span>
          {children}
        </small>
      </div>
    </div>
  );
}

/** At the lower edge, so that the card doesn't grow. */
export const FileProgress = ({ percent }: { percent: number }) => (
  <div className="file-progress">
    <i style={{ width: `${percent}%` }} />
  </div>
);

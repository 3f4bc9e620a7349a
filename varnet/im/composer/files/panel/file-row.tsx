/*
 * Renders one row of the list of files to be sent: icon, name, size, state and a button that
 * removes it. The words and their kind come from `stateOf`; the row itself only works out the icon
 * and the progress bar.
 */
import { getText } from '../../../../shared/lang';
import { fileSizeFromat, getFileExt } from '../../../../shared/shared-utils';
import { FileIcon } from '../../../../shared/widgets/file-icon';
import { SvgIcon } from '../../../../shared/widgets/svg-icon';
import { ToolButton } from '../../../../shared/widgets/tool-button';
import { type IntakeItem, isFolder } from '../items';
import { stateOf } from './state';

interface FileRowProps {
  item: IntakeItem;
  onRemove(): void;
}

/** One thing to be sent, and what becomes of it. */
export function FileRow({ item, onRemove }: FileRowProps) {
  const { text, kind, hint, size } = stateOf(item);
  // Undefined means no bar at all. A folder whose packing has begun without a percentage yet gets
  // an empty bar, at 0.
  const percent = isFolder(item) && item.zipIng ? (item.zipPercent ?? 0) : undefined;
  // `isFolder` leaves out dropped entries that nobody has read, but those carry the browser's own
  // `isDirectory`. With both tests a folder has the same icon before and after it is read.
  const isDirectory = isFolder(item) || ('isDirectory' in item && item.isDirectory);
  return (
    <li>
      {isDirectory ? (
        <span className="file-icon is-dir">
          <SvgIcon type="iconfasongwenjian" />
        </span>
      ) : (
        <FileIcon ext={getFileExt(item.name)} />
      )}
      <div>
        <div className="one-line" title={item.name}>
          {item.name}
        </div>
        <small title={hint}>
          {size !== undefined && <span>{fileSizeFromat(size)}</span>}
          {text && <span className={`one-line ${kind}`}>{text}</span>}
        </small>
        {percent !== undefined && (
          <div className="progress">
            <i style={{ width: `${percent}%` }} />
          </div>
        )}
      </div>
      <ToolButton
        icon="quxiao_normal"
        title={getText('sendFile.remove', '移除')}
        // Keeps the focus in the dialog, where Enter sends: on this button it would remove the next
        // file.
        onMouseDown={(event) => event.preventDefault()}
        onClick={onRemove}
      />
    </li>
  );
}

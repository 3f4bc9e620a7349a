/*
 * Draws one row of the search results and ties it to the search store. The texts come ready from
 * `linesOf`, and the row only places them and leaves out what is absent. A click opens the entry,
 * and a mouse that really moves over the row asks the store to select it. The row also writes its
 * place into data attributes, from which the key handling reads it back.
 */
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { type MouseEvent, useId } from 'react';
import { innerHtml } from '../../shared/messages/html';
import { FileIcon } from '../../shared/widgets/file-icon';
import { UserAvatar } from '../../shared/widgets/user-avatar';
import { store } from '../store';
import type { BucketName, SearchEntry, TabName } from '../store/search';
import { type Line, linesOf, peerId, peerType } from './item-lines';

interface SearchResultItemProps {
  data?: SearchEntry;
  stateKey: BucketName;
  /**
   * Index in the list of the bucket. For a message inside a group it is the index of the group,
   * and `subIndex` is its own: the third message of the first conversation has 0 and 2.
   */
  stateIndex: number;
  /** Its place among the messages of a conversation. */
  subIndex?: number;
  inSelect: boolean;
  currTabKey: TabName;
}

/**
 * Where the mouse last was. Rows that scroll under a resting mouse get events as well, and must not
 * be selected.
 */
const pointer = { x: -1, y: -1 };

/**
 * Stores the position as it compares, so a second call for the same event returns false. Screen
 * coordinates are used because scrolling the list doesn't change them.
 */
function hasMoved({ screenX: x, screenY: y }: MouseEvent): boolean {
  const moved = x !== pointer.x || y !== pointer.y;
  Object.assign(pointer, { x, y });
  return moved;
}

const Marked = ({ line, className, title }: { line: Line; className: string; title?: string }) => (
  <span
    className={className}
    title={title ?? line.plain}
    // biome-ignore lint/security/noDangerouslySetInnerHtml: escaped before its keywords are marked
    dangerouslySetInnerHTML={innerHtml(line.html)}
  />
);

/** Something that was found. */
export const SearchResultItem = observer(function SearchResultItem(props: SearchResultItemProps) {
  const { data, stateKey, stateIndex, subIndex, inSelect, currTabKey } = props;
  const id = useId();
  // Stands after `useId`, since hooks must run in the same order at each render, with or without
  // data.
  if (!data) return null;
  const { keyword } = store.state.search;
  const lines = linesOf({ data, stateKey, currTabKey, keyword });
  const { title, tip, count, note, summary, size, time, tag } = lines;
  const isFile = stateKey === 'v1FileMsgs';
  const { openSession, hoverSearchItem } = store.action.search;
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keys walk through all rows at once
    <div
      id={id}
      className={classNames('search-item', inSelect && 'active')}
      role="option"
      aria-selected={inSelect}
      tabIndex={-1}
      data-state-key={stateKey}
      data-state-index={stateIndex}
      data-sub-index={subIndex}
      onClick={() => openSession(data)}
      onMouseMove={(event) => {
        // `hasMoved` has to come first: it must note the position over the selected row too, or a
        // later scroll under the resting mouse would count as a move.
        if (hasMoved(event) && !inSelect) hoverSearchItem(stateKey, stateIndex, subIndex);
      }}
    >
      {isFile ? (
        <FileIcon ext={data.fileExt} />
      ) : (
        <UserAvatar
          key={peerId(data)}
          uid={peerId(data)}
          type={peerType(data)}
          name={data.name}
          avatar={data.avatar}
          url={data.avatar_url}
        />
      )}
      <div>
        <div className="search-title">
          <Marked line={title} title={tip} className="one-line" />
          {count && <span className="count">({count})</span>}
          {tag && (
            <span className={classNames('im-tag', tag.warns && 'im-tag1')} title={tag.label}>
              {tag.label}
            </span>
          )}
          {time && !isFile && <time>{time}</time>}
        </div>
        {note && <Marked line={note} className="search-line one-line" />}
        {summary && (
          <div className="search-line">
            <Marked line={summary} className="one-line" />
            {size && <span>{size}</span>}
            {time && isFile && <time>{time}</time>}
          </div>
        )}
      </div>
    </div>
  );
});

import './head.css';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { main } from '../../../shared/event-names';
import { bus } from '../../../shared/page';
import type { SessionRecord } from '../../../shared/types';
import { Tag } from '../../session-list/item/tag';
import { store } from '../../store';
import { namesOf } from './names';

const OPENS: Readonly<Record<string, (id: string) => void>> = {
  [ondrel.CONVERSATION_TYPE_SINGLE]: (uid) => bus()?.emit(main.personalInfo, { uid }),
};

/** With whom the conversation is. */
export const ChatHead = observer(function ChatHead({
  sessionData,
}: {
  sessionData: SessionRecord;
}) {
  const { id, type } = sessionData;
  const { shown, hint, count } = namesOf(sessionData);
  const open = OPENS[type];
  const group =
    type === ondrel.CONVERSATION_TYPE_GROUP ? store.state.group.groupInfo.get(id) : undefined;
  const row = { ...sessionData, host_cid: sessionData.host_cid || group?.cid };
  return (
    <header className="im-content-head">
      <div className="uname">
        <div className="uname-line">
          {open ? (
            <button type="button" className="one-line" title={hint} onClick={() => open(id)}>
              {shown}
            </button>
          ) : (
            <span className="one-line" title={hint}>
              {shown}
            </span>
          )}
          {count && <small>({count})</small>}
          <Tag row={row} />
        </div>
      </div>
    </header>
  );
});

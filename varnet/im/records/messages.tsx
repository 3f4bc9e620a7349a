import { classNames } from 'component-kit/class-names';
import { memo } from 'react';
import { getHighKws, kinds } from '../../shared/messages';
import { text } from '../../shared/values/read';
import { MessageItem } from '../message-view';
import { openMentioned } from '../message-view/mentioned';
import type { RecordHit } from '../store/records';
import { type HitProps, menuOf, messageOf, ToContext } from './hit';
import type { ResultsProps } from './results';

const isTip = ({ msg_body }: RecordHit): boolean => text(msg_body.r?.type) === kinds.tip.type;

interface EntryProps extends HitProps {
  keyword: string;
  /** The one before is from the same person. */
  isSame: boolean;
}

const Entry = memo(function Entry({ hit, session, keyword, isSame }: EntryProps) {
  const canGo = !isTip(hit);
  return (
    <div
      className={classNames('record-entry', isSame && 'is-same', canGo && 'is-msg-link')}
      {...menuOf({ hit, session })}
    >
      <MessageItem
        data={messageOf(hit)}
        sessionData={session}
        keyword={getHighKws(hit, keyword)}
        isCollection
      />
      {canGo && <ToContext hit={hit} session={session} />}
    </div>
  );
});

/** What was found, as messages. */
export const RecordListView = ({ hits, session, keyword }: ResultsProps) => (
  // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: as in the conversation
  <div onClick={openMentioned}>
    {hits.map((hit, index) => {
      const before = hits[index - 1];
      const isSame = before?.from_uid === hit.from_uid && !isTip(before);
      return (
        <Entry key={hit.svr_msg_id} hit={hit} session={session} keyword={keyword} isSame={isSame} />
      );
    })}
  </div>
);

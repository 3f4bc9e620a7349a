/*
 * Shows the candidates as a windowed list of checkboxes, two to a row. The candidates are cut into
 * rows, and each row that is drawn passes its people to `Recipient`, which works out its tick by
 * looking for the uid in `chosen`. No selection is kept here: a tick hands a new array to
 * `onChange`, and it is up to the parent to pass that back as `chosen`. Without candidates a line
 * of text takes the place of the list.
 */
import { classNames } from 'component-kit/class-names';
import { Windowed } from 'component-kit/windowed';
import { chunk } from 'lodash-es';
import { useMemo } from 'react';
import { getText } from '../../../shared/lang';
import { getAliasById } from '../../../shared/records';
import { text } from '../../../shared/values/read';
import { AppCheckbox } from '../../../shared/widgets/app-checkbox';
import { UserAvatar } from '../../../shared/widgets/user-avatar';
import type { GroupMemberRecord } from '../../store/groups/state';

interface RecipientsProps {
  candidates: readonly GroupMemberRecord[];
  /** Members are on their way. */
  isLoading: boolean;
  chosen: readonly GroupMemberRecord[];
  /** Absent where there is no choice. */
  onChange?(chosen: GroupMemberRecord[]): void;
}

/** As the style sheet has it. */
const COLUMNS = 2;
/**
 * The list is told this height for every row, so a style sheet that gives rows another height must
 * change together with it.
 */
const ROW_PX = 44;
const heightOf = () => ROW_PX;

interface RecipientProps extends Pick<RecipientsProps, 'chosen' | 'onChange'> {
  candidate: GroupMemberRecord;
}

function Recipient({ candidate, chosen, onChange }: RecipientProps) {
  const { uid, avatar } = candidate;
  // An alias goes before the person's own name, and the empty string keeps `name` a string when
  // there is neither.
  const name = getAliasById(uid) || text(candidate.name) || '';
  return (
    <AppCheckbox
      title={name}
      checked={chosen.some((one) => one.uid === uid)}
      disabled={!onChange}
      onChange={(isOn) =>
        onChange?.(isOn ? [...chosen, candidate] : chosen.filter((one) => one.uid !== uid))
      }
    >
      <UserAvatar uid={uid} name={name} avatar={avatar} url={text(candidate.avatar_url)} />
      <span className="one-line">{name}</span>
    </AppCheckbox>
  );
}

/** People to tick, of whom those in view are drawn. */
export function Recipients({ candidates, isLoading, chosen, onChange }: RecipientsProps) {
  // Seven candidates give rows of 2, 2, 2 and 1. A tick changes `chosen` alone, so the rows keep
  // their identity as long as `candidates` does.
  const rows = useMemo(() => chunk(candidates, COLUMNS), [candidates]);
  if (candidates.length === 0) {
    return (
      <p className="call-none">
        {isLoading ? 'Loading...' : getText('strongNotice.nobody', '没有符合条件的接收人信息')}
      </p>
    );
  }
  // Since the document may hold just some of the rows, each item states its own place: the second
  // column of the row with index 3 is 3 * 2 + 1 + 1 = 8.
  return (
    <Windowed
      className={classNames('call-users', !onChange && 'is-given')}
      role="list"
      rows={rows}
      heightOf={heightOf}
      draw={(row, index) => (
        <div key={row[0]?.uid} className="call-users-row">
          {row.map((candidate, column) => (
            <li
              key={candidate.uid}
              aria-posinset={index * COLUMNS + column + 1}
              aria-setsize={candidates.length}
            >
              <Recipient candidate={candidate} chosen={chosen} onChange={onChange} />
            </li>
          ))}
        </div>
      )}
    />
  );
}

import { getText } from '../../../shared/lang';
import { RetryLink } from '../../../shared/widgets/retry-link';
import type { Person } from '../person';
import { itemsOf } from '../person';
import { AddContactBar } from './add-contact-bar';
import { AliasRows } from './alias-rows';
import { CommonGroupsRow } from './common-groups-row';
import { ProfileRows } from './profile-rows';

declare global {
  /** For finding faults: if set, the user's own card shows his alias and notes, too. */
  var _wvq_selfAlias: unknown;
}

globalThis._wvq_selfAlias = 0;

interface PersonalBodyProps {
  person: Person;
  isAdd: boolean;
  onClose(): void;
  onUpdateUserInfo(values: Readonly<Record<string, string>>): void;
  onRetry(): void;
}

/** What is known of the person, row by row. */
export function PersonalBody(props: PersonalBodyProps) {
  const { person, isAdd, onClose, onUpdateUserInfo, onRetry } = props;
  const { uid, isSelf, isAddFriends, isFailed } = person;
  // The card's head already shows the first group.
  const items = itemsOf(person).slice(1).flat();
  return (
    <>
      {isFailed && (
        <p className="personal-failed" role="alert">
          {getText('error.serverError', '连接服务器失败，请检查网络后重试')}
          <RetryLink onClick={onRetry} />
        </p>
      )}
      <dl className="personal-body detail-rows">
        {(!isSelf || Boolean(globalThis._wvq_selfAlias)) && <AliasRows person={person} />}
        {items.map((item) => (
          <ProfileRows
            key={item.key}
            item={item}
            person={person}
            onUpdateUserInfo={onUpdateUserInfo}
          />
        ))}
        {!isSelf && <CommonGroupsRow uid={uid} onClose={onClose} />}
      </dl>
      {isAddFriends && <AddContactBar uid={uid} isAdd={isAdd} onClose={onClose} />}
    </>
  );
}

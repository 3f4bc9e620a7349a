import { classNames } from 'component-kit/class-names';
import { useEffect, useRef } from 'react';
import { AppCheckbox } from '../../../shared/app-checkbox';
import { getText } from '../../../shared/lang';
import { getAliasById } from '../../../shared/records';
import { isItemHidden, useItemView } from '../../../shared/shared-utils';
import { UserAvatar } from '../../../shared/user-avatar';
import type { Candidate } from './candidates';

interface RecipientsProps {
  candidates: readonly Candidate[];
  /** Members are on their way. */
  isLoading: boolean;
  chosen: readonly Candidate[];
  /** Absent where there is no choice. */
  onChange?(chosen: Candidate[]): void;
}

/** As the style sheet has it. */
const COLUMNS = 2;
const ROW_HEIGHT = 44;

/** People to tick. Those out of view keep their room. */
export function Recipients({ candidates, isLoading, chosen, onChange }: RecipientsProps) {
  const list = useRef<HTMLUListElement>(null);
  const view = useItemView({ height: ROW_HEIGHT });
  const { setShowConf } = view;
  // biome-ignore lint/correctness/useExhaustiveDependencies: others stand elsewhere
  useEffect(() => setShowConf(list.current), [candidates.length, setShowConf]);
  if (candidates.length === 0) {
    return (
      <p className="call-none">
        {isLoading ? 'Loading...' : getText('strongNotice.nobody', '没有符合条件的接收人信息')}
      </p>
    );
  }
  return (
    <ul
      ref={list}
      className={classNames('call-users', !onChange && 'is-given')}
      onScroll={view.onShowScroll}
    >
      {candidates.map((candidate, index) => {
        const { uid, avatar, url } = candidate;
        const name = getAliasById(uid) || candidate.name;
        if (isItemHidden(view, Math.floor(index / COLUMNS))) return <li key={uid}>{name}</li>;
        return (
          <li key={uid}>
            <AppCheckbox
              title={name}
              checked={chosen.some((one) => one.uid === uid)}
              disabled={!onChange}
              onChange={(isOn) =>
                onChange?.(isOn ? [...chosen, candidate] : chosen.filter((one) => one.uid !== uid))
              }
            >
              <UserAvatar uid={uid} name={name} avatar={avatar} url={url} />
              <span className="one-line">{name}</span>
            </AppCheckbox>
          </li>
        );
      })}
    </ul>
  );
}

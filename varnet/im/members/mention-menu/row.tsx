/*
 * Draws one row of the menu, for everybody or for a person, with a picture, a name and the work
 * state if there is one. An alias and an avatar from the shared state go before the entry's own
 * values. A missing state is asked for after mounting, and the observer redraws the row when it
 * arrives. Pointer events are only reported to the owner.
 */
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { useEffect } from 'react';
import { getText } from '../../../shared/lang';
import { mainAction, mainState } from '../../../shared/page';
import { getAliasById } from '../../../shared/records';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { UserAvatar } from '../../../shared/widgets/user-avatar';
import { EVERYBODY, type MentionEntry } from './menu';

/**
 * '-' stands in when there is neither an alias nor a name, so that the row is never blank.
 */
const nameOf = ({ uid, name }: MentionEntry): string => getAliasById(uid) || name || '-';

interface MentionRowProps {
  id: string;
  /** The row's place in the list, for screen readers. */
  place: number;
  count: number;
  entry: MentionEntry;
  isActive: boolean;
  /** Only where several are chosen. */
  isChosen?: boolean;
  onReach(): void;
  onChoose(): void;
}

export const MentionRow = observer(function MentionRow(props: MentionRowProps) {
  const { id, place, count, entry, isActive, isChosen, onReach, onChoose } = props;
  const { uid } = entry;
  const isEverybody = uid === EVERYBODY;
  const { userInfo, workInfo } = mainState()?.userInfo ?? {};
  const state = workInfo?.get(uid)?.ws;
  useEffect(() => {
    // Asked again only when one of the dependencies changes, so redraws while the pointer moves
    // send no further query, even if the state stays empty.
    if (!state && !isEverybody) void mainAction()?.userInfo.batchQueryUserFields([uid]);
  }, [state, isEverybody, uid]);
  const name = nameOf(entry);
  // In a single choice `isChosen` is undefined and the reached row counts as selected; among
  // several, false is an answer of its own and keeps a reached row unselected.
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keys go to the field that is written in
    <div
      id={id}
      role="option"
      tabIndex={-1}
      aria-posinset={place}
      aria-setsize={count}
      aria-selected={isChosen ?? isActive}
      className={classNames('at-menu-item', isActive && 'active')}
      // The caret stays where it is.
      onMouseDown={(event) => event.preventDefault()}
      // `mousemove`, since a pointer that rests where the menu opens or scrolls mustn't choose.
      onMouseMove={onReach}
      onClick={onChoose}
    >
      {isChosen !== undefined && (
        <span className={classNames('checkbox-box', isChosen && 'checkbox-box-checked')}>
          {isChosen && <SvgIcon type="check" />}
        </span>
      )}
      {isEverybody ? (
        <span className="at-everybody">
          <SvgIcon type="iconmorenquntouxiang" />
        </span>
      ) : (
        <UserAvatar uid={uid} name={name} avatar={userInfo?.get(uid)?.avatar || entry.avatar} />
      )}
      <div className="name-and-note">
        <div className="one-line" title={name}>
          {name}
        </div>
        {state && (
          <small className="one-line" title={getText('mentionMenu.state', '工作状态：') + state}>
            {state}
          </small>
        )}
      </div>
    </div>
  );
});

import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { useEffect } from 'react';
import { getText } from '../../../shared/lang';
import { mainAction, mainState } from '../../../shared/page';
import { getAliasById } from '../../../shared/records';
import { SvgIcon } from '../../../shared/svg-icon';
import { UserAvatar } from '../../../shared/user-avatar';
import { EVERYBODY, type MentionEntry } from './menu';

export const ROW = 'at-menu-item';

const nameOf = ({ uid, name }: MentionEntry): string => getAliasById(uid) || name || '-';

/** Keeps the room of a row that is out of view. */
export const MentionRowPlace = ({ entry }: { entry: MentionEntry }) => (
  <li className={ROW}>{nameOf(entry)}</li>
);

interface MentionRowProps {
  entry: MentionEntry;
  isActive: boolean;
  /** Only where several are chosen. */
  isChosen?: boolean;
  onReach(): void;
  onChoose(): void;
}

export const MentionRow = observer(function MentionRow(props: MentionRowProps) {
  const { entry, isActive, isChosen, onReach, onChoose } = props;
  const { uid } = entry;
  const isEverybody = uid === EVERYBODY;
  const { userInfo, workInfo } = mainState()?.userInfo ?? {};
  const state = workInfo?.get(uid)?.ws;
  useEffect(() => {
    if (!state && !isEverybody) void mainAction()?.userInfo.batchQueryUserFields([uid]);
  }, [state, isEverybody, uid]);
  const name = nameOf(entry);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keys go to the field that is written in
    <li
      className={classNames(ROW, isActive && 'active')}
      // The caret stays where it is.
      onMouseDown={(event) => event.preventDefault()}
      // Only a hand that moves chooses: not a pointer that rests where the menu opens or scrolls.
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
    </li>
  );
});

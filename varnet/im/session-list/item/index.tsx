import { classNames } from 'component-kit/class-names';
import { useStable } from 'component-kit/use-stable';
import { observer } from 'mobx-react';
import { useEffect } from 'react';
import { useReconnect } from '../../../shared/answers/use-reconnect';
import { getText } from '../../../shared/lang';
import { mainState } from '../../../shared/page';
import { foldAppId, foldGroupId, knownPeer } from '../../../shared/records';
import { dateFormat } from '../../../shared/shared-utils';
import { Guard } from '../../../shared/widgets/guard';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { UserAvatar } from '../../../shared/widgets/user-avatar';
import { store } from '../../store';
import type { SessionView } from '../../store/views';
import { Badge, isQuiet } from './badge';
import { Summary } from './summary';
import { Tag } from './tag';
import { Unsent } from './unsent';
import './item.css';

interface SessionItemProps {
  row: SessionView;
  isActive: boolean;
  /** It hasn't been looked at yet: neither its picture nor its messages are loaded. */
  isNotView: boolean;
}

const NAMES: Readonly<Record<string, string>> = { 1: 'userInfo', 2: 'groupInfo', 3: 'appInfo' };

/**
 * The row's name and picture. Without a title they come from what the stores know of the person,
 * group or app.
 */
function shownAs(row: SessionView) {
  const { id, type = '', title, avatar = '', avatarUrl = '' } = row;
  if (title) return { isNameless: false, name: title, avatar, avatarUrl };
  const known = knownPeer(type, id);
  const error = getText(`sessionPage.error.${NAMES[type] ?? 'userInfo'}`, '信息加载失败');
  return {
    isNameless: !known?.name,
    name: known?.name || error,
    avatar: known?.avatar || avatar,
    avatarUrl: known?.avatarUrl || avatarUrl,
  };
}

const Time = observer(function Time({ seconds }: { seconds: number }) {
  return <time>{dateFormat(seconds * 1000)}</time>;
});

/** The line may have broken before the name came: it is asked for once, and again with each new line. */
function useName(sessionId: string, isMissing: boolean): void {
  const ask = useStable(() => void store.action.session.getOnlySession({ sessionId }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: a place in the list may get another conversation
  useEffect(() => {
    if (isMissing) ask();
  }, [sessionId, isMissing, ask]);
  useReconnect(ask, isMissing);
}

/** What a row of the list shows of its conversation. */
export const SessionItem = observer(function SessionItem(props: SessionItemProps) {
  const { row, isActive, isNotView } = props;
  const { id, type, updateTime } = row;
  const { isNameless, name, avatar, avatarUrl } = shownAs(row);
  const seconds = Number(updateTime) || 0;
  const isFolded = id === foldGroupId || id === foldAppId;
  useName(id, isNameless && !isNotView && !isFolded);
  const isFollowed = mainState()?.msgTrain.followUsers.has(id);
  return (
    <>
      <div className="logo-box">
        {isNotView ? (
          <div className={classNames('ulogo-wrap', Number(type) > 1 && 'square')} />
        ) : (
          // Keyed by conversation, so that a reused row never shows the previous one's picture.
          <UserAvatar
            key={id}
            uid={id}
            type={type}
            name={name}
            avatar={avatar}
            url={avatarUrl}
            isFollow={isFollowed}
          />
        )}
        <Badge row={row} />
      </div>
      <div className="ses-main">
        <div className="ses-name">
          <span className="ses-title" title={name}>
            <span>{name}</span>
          </span>
          <Tag row={row} />
          {seconds > 0 && <Time seconds={seconds} />}
        </div>
        <div className="ses-sum">
          {!isNotView && <Unsent id={id} />}
          <Guard of={row}>
            <Summary row={row} isActive={isActive} isNotView={isNotView} />
          </Guard>
          {!isFolded && isQuiet(row) && (
            <SvgIcon type="iconmiandarao" title={getText('sessionList.muted', '消息免打扰')} />
          )}
        </div>
      </div>
    </>
  );
});

import { observer } from 'mobx-react';
import { getText } from '../../shared/lang';
import { bus } from '../../shared/page';
import { record, text } from '../../shared/values/read';
import { CardArt } from '../../shared/widgets/card-art';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { UserAvatar } from '../../shared/widgets/user-avatar';
import { store } from '../store';
import { OwnPicture } from './own-picture';
import { itemsOf, type Person } from './person';

/** The name, or why there is none. */
export function nameOf({ userInfo: { name }, isDel, isIdle }: Person): string {
  if (name) return name;
  if (isDel) return getText('infoCard.deleted', '该账号已删除');
  if (isIdle) return getText('infoCard.disabled', '该账号已停用');
  return getText('sessionPage.error.userInfo', '信息加载失败');
}

const GENDERS = {
  0: { icon: 'iconxingbienv', name: () => getText('infoCard.female', '女') },
  1: { icon: 'iconxingbienan', name: () => getText('infoCard.male', '男') },
};

/** Shown only where the administrators let the profile tell it. */
function Gender({ person }: { person: Person }) {
  const isTold = itemsOf(person)
    .flat()
    .some(({ key }) => key === 'user_info.gender');
  const code = person.userInfo.sex || text(record(person.customInfo.user_info).gender);
  if (!isTold || (code !== '0' && code !== '1')) return null;
  const { icon, name } = GENDERS[code];
  return <SvgIcon type={icon} title={name()} />;
}

function Tag({ person }: { person: Person }) {
  const { isSelf, isRobot, isOneCompany, isExternalUser, userInfo } = person;
  if (isRobot) return <span className="im-tag">{getText('tag.robot', '数字人')}</span>;
  if (isSelf || isOneCompany || !userInfo.department?.[0]) return null;
  const tag = isExternalUser ? getText('tag.friends', '联系人') : getText('tag.outside', '外部');
  return <span className="im-tag im-tag1">{tag}</span>;
}

function showPicture({ uid, userInfo: { avatar = '', avatarUrl } }: Person): void {
  const imgs = [{ fid: avatar, thumbnailUrl: avatarUrl, fuid: uid }];
  bus()?.emit('openPicPreview', { imgs });
}

interface PersonalHeadProps {
  person: Person;
  onUpdateAvatar(): Promise<void>;
}

export const PersonalHead = observer(function PersonalHead(props: PersonalHeadProps) {
  const { person, onUpdateAvatar } = props;
  const { uid, userInfo, isSelf, isDel, isIdle } = person;
  const name = nameOf(person);
  return (
    <header className="personal-head">
      <CardArt />
      <div className="personal-picture">
        <UserAvatar
          uid={uid}
          name={userInfo.name}
          avatar={userInfo.avatar}
          url={userInfo.avatarUrl}
          isFollow={store.state.msgTrain.followUsers.has(uid)}
          onClick={userInfo.avatar ? () => showPicture(person) : undefined}
        />
        {isSelf && <OwnPicture onUpdateAvatar={onUpdateAvatar} />}
      </div>
      <h3 title={name}>
        <span className="one-line">{name}</span>
        {isDel && <em>{getText('infoCard.deletedMark', '[已删除]')}</em>}
        {isIdle && <em>{getText('infoCard.disabledMark', '[已停用]')}</em>}
        <Gender person={person} />
        <Tag person={person} />
      </h3>
    </header>
  );
});

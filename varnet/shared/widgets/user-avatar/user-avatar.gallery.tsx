/*
 * Shows avatars with and without a picture, in each type, and below them a row of icons by name.
 * The pictures come from an inline address, so nothing here waits for a server.
 */
import type { Specimen } from '../../../../gallery/entry';
import { foldAppId } from '../../records';
import { AppIcon } from '../app-icon';
import { SvgIcon } from '../svg-icon';
import { UserAvatar } from './index';

/**
 * The `#` of the colour is written as %23, since a bare one would start the address's fragment.
 */
const picture =
  'data:image/svg+xml,%3Csvg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"%3E%3Cpath fill="%236890f3" d="M0 0h9v9H0z"/%3E%3C/svg%3E';

export default {
  title: ['头像与图标', 'Avatars and icons'],
  // The avatar with "missing.png" keeps the default icon, because a picture is shown only once it
  // has loaded.
  Show: () => (
    <>
      <div className="row">
        <UserAvatar type="1" name="张三" url={picture} />
        <UserAvatar type="1" name="李四" isFollow url={picture} onClick={() => {}} />
        <UserAvatar type="1" isFollow />
        <UserAvatar type="2" />
        <UserAvatar type="3" />
        <UserAvatar uid={foldAppId} type="3" />
        <UserAvatar type="1" url="missing.png" />
        <AppIcon logo_url={picture} />
        <AppIcon />
      </div>
      <div className="row">
        {['iconsousuo', 'icon_info', 'icon_succeed', 'icon_error', 'icon_warning', 'icon_pdf'].map(
          (type) => (
            <SvgIcon key={type} type={type} title={type} />
          ),
        )}
      </div>
    </>
  ),
} satisfies Specimen;

import './user-avatar.css';
import { classNames } from 'component-kit/class-names';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import appAvatar from '../../../../look/pictures/app.svg';
import foldedAvatar from '../../../../look/pictures/folded.svg';
import { useLatest } from '../../answers/latest';
import { wait } from '../../answers/wait';
import { defAvatar } from '../../app-config/constants';
import { getText } from '../../lang';
import { imState, mainAction, mainState } from '../../page';
import { foldAppId } from '../../records';
import { getImg, loadLogo } from '../../shared-utils/images';
import { SvgIcon } from '../svg-icon';

interface UserAvatarProps {
  /** Id of the user, group or conversation. */
  uid?: string;
  name?: string;
  /** 1 a person, 2 a group, 3 an app. */
  type?: string | number;
  /** The address, where it is known. */
  url?: string;
  /** File id of the picture. */
  avatar?: string;
  /** Draws the badge of people whom the user follows. */
  isFollow?: boolean;
  onClick?(uid: string): void;
}

const PAUSES_MS = [5000, 60_000];
/** Pictures that are well take less, and nothing flickers. */
const STALE_MS = 1000;

const DEFAULT_ICON = 'iconmorentouxiang';
const ICONS: Readonly<Record<string, string>> = {
  1: DEFAULT_ICON,
  2: 'iconmorenquntouxiang',
  3: 'icon-plugin_app',
};

function fallbackOf({ uid, type }: UserAvatarProps): string {
  if (uid === foldAppId) return foldedAvatar;
  return Number(type) === 3 ? appAvatar : defAvatar;
}

function knownAddress(fid: string, uid = ''): string | undefined {
  const store = mainState()?.userInfo;
  return uid ? store?.userInfo.get(String(uid))?.avatarUrl : store?.avatarInfo.get(fid)?.url;
}

async function findAddress(fid: string, uid = ''): Promise<string> {
  const known = knownAddress(fid, uid);
  if (known) return known;
  const found = await mainAction()?.userInfo.getUserLogo({ fuid: uid, fid });
  return found?.url ?? '';
}

/** Where pictures have loaded from before: they are there at once, so that a list that moves doesn't flicker. */
const loaded = new Map<string, string>();

const isOfApp = (uid = '', address: string): boolean =>
  imState()?.app.appInfo.get(uid)?.url === address;

function knownPicture({ uid, url, avatar }: UserAvatarProps): string | undefined {
  const address = url || (avatar && knownAddress(avatar, uid));
  return address ? loaded.get(address) : undefined;
}

/** Where the picture can be drawn from. A server that is busy for a moment gives it later. */
async function load(url: string, uid?: string): Promise<string> {
  const draw = () => (isOfApp(uid, url) ? loadLogo(url) : getImg(url).then(() => url));
  for (const pause of PAUSES_MS) {
    const found = await draw().catch(() => '');
    if (found) return found;
    await wait(pause);
  }
  return draw();
}

/** The same of an address that may be on its way. */
async function checked(
  address: string | Promise<string>,
  uid?: string,
): Promise<string | undefined> {
  try {
    const url = await address;
    if (!url) return undefined;
    const found = await load(url, uid);
    loaded.set(url, found);
    return found;
  } catch {
    return undefined;
  }
}

/** The picture on screen, if any. It changes only when another one is there to be shown. */
function usePicture(props: UserAvatarProps): string | undefined {
  const { uid, url, avatar } = props;
  const [shown, show] = useState(() => knownPicture(props));
  const latest = useLatest();
  const before = useRef<UserAvatarProps>(undefined);
  useEffect(() => {
    const last = before.current;
    before.current = { uid, avatar };
    const isOther = last !== undefined && uid !== last.uid;
    const look = (address: string | Promise<string>): void => {
      const counts = latest.start();
      const found = checked(address, uid).then((picture) => {
        if (counts()) show(picture);
        return true;
      });
      if (!isOther) return;
      // The face of the one before doesn't stand here until a server is well again.
      void Promise.race([found, wait(STALE_MS)]).then((isOver) => {
        if (!isOver && counts()) show(undefined);
      });
    };
    if (url) look(url);
    else if (avatar && (!last || (uid && (isOther || avatar !== last.avatar)))) {
      look(findAddress(avatar, uid));
    } else if (isOther) {
      latest.stop();
      show(undefined);
    }
  }, [uid, url, avatar, latest]);
  return shown;
}

export function UserAvatar(props: UserAvatarProps) {
  const { uid = '', name = '', type = '', isFollow = false, onClick } = props;
  const url = usePicture(props) ?? fallbackOf(props);
  const open = () => onClick?.(uid);
  const press = (event: KeyboardEvent) => event.key === 'Enter' && open();
  const button = onClick && { role: 'button', tabIndex: 0, onClick: open, onKeyDown: press };
  return (
    <div className={classNames('ulogo-wrap', Number(type) > 1 && 'square')} {...button}>
      {url === defAvatar ? (
        <SvgIcon
          className="default-ulogo"
          type={ICONS[type] ?? DEFAULT_ICON}
          label={name || undefined}
        />
      ) : (
        <img className="ulogo" src={url} alt={name} draggable={false} />
      )}
      {isFollow && (
        <span className="mt-follow-badge" title={getText('contactsLeft.follow', '特别关注')}>
          <SvgIcon type="iconstar" />
        </span>
      )}
    </div>
  );
}

/*
 * Opens the dialogs for the version log, the downloads, the password and logging out. The first
 * three are shown through `ofLogin` with their own content and no buttons. Logging out asks for a
 * confirmation and then goes through `leaveApps`, which gets the logout as a callback.
 */
import { Loading } from 'component-kit';
import { useEffect, useState } from 'react';
import settings from '../../../settings.json';
import { useLatest } from '../../shared/answers/latest';
import { promptFetch } from '../../shared/answers/prompt-fetch';
import { packConfig } from '../../shared/app-config';
import { leaveApps } from '../../shared/apps/leave-app';
import { getText } from '../../shared/lang';
import { confirmDialog } from '../../shared/widgets/dialogs';
import { ofLogin } from '../../shared/widgets/dialogs/own-layer';
import { RetryLink } from '../../shared/widgets/retry-link';
import { DownloadRecords } from '../downloads';
import { ResetPasswordForm } from '../login/reset-password';
import { store } from '../store';

const LOG_OUT = 'enter';

/**
 * In this mode a page can't read the status of the answer, so an error page of the server counts
 * as reached too. A rejected request becomes false, so callers need no catch.
 */
const canReach = (address: string): Promise<boolean> =>
  promptFetch(address, { mode: 'no-cors' }).then(
    () => true,
    () => false,
  );

function VersionLog() {
  // Built once per opening. A new time stamp at each render would change the address and load the
  // frame again.
  const [address] = useState(() => {
    const system = packConfig.isWindows ? 'win6' : 'mac6';
    return `${settings.productSite}/${system}_version_logs.html?_t=${Date.now()}`;
  });
  // Whether the address can be reached is checked first: a frame that fails shows the browser's own
  // error page.
  const [isThere, setThere] = useState<boolean>();
  const latest = useLatest();
  // Undefined means still asking. Setting it first replaces the error with the loading sign when
  // the user retries.
  const ask = () => {
    setThere(undefined);
    latest.use(canReach(address), setThere);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: the address never changes
  useEffect(ask, []);
  if (isThere) return <iframe src={address} title={getText('mainMenu.versionLog')} />;
  if (isThere === undefined) return <Loading />;
  return (
    <p className="panel-failed" role="alert">
      {getText('error.netError')}
      <RetryLink onClick={ask} />
    </p>
  );
}

export function showVersionLog(): void {
  ofLogin.show({
    title: getText('mainMenu.versionLogTitle', '版本升级日志'),
    className: 'version-log',
    content: <VersionLog />,
    btn: null,
  });
}

export function showDownloads(): void {
  ofLogin.show({
    title: getText('downloads.title', '下载记录'),
    className: 'downloads-modal',
    content: <DownloadRecords />,
    btn: null,
  });
}

export function showPasswordForm(): void {
  const { uname, pwd } = store.action.loginInfo.getUnamePwd();
  // `dialog` is assigned only after `show` returns, so the form may call `closeModal` later, but
  // not while it is being shown.
  const dialog = ofLogin.show({
    title: getText('mainMenu.password', '修改密码'),
    className: 'change-password',
    content: (
      <ResetPasswordForm uname={uname} password={pwd} closeModal={() => void dialog.remove()} />
    ),
    btn: null,
  });
}

export async function askToLogOut(): Promise<void> {
  const content = <p className="log-out">{getText('outLogin.text1', '确定退出登录吗？')}</p>;
  // Closing the dialog in another way than by confirming keeps the user logged in.
  if ((await confirmDialog({ content, btnType: 'danger' })) !== LOG_OUT) return;
  leaveApps(() => void store.action.loginInfo.logout({ needRefresh: true }));
}

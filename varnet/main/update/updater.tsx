/*
 * Polls the feed, offers a newer version and takes an accepted one through download and
 * installation. The steps hand data on through the store: reading the feed fills in the version
 * details, from which the download takes its address and the installation its package. Bus events
 * start the same steps on the user's behalf, and a completed download brings up a toast that leads
 * to installing. The timer, the toast and the end mark are shared by the functions inside
 * startUpdater, and the function it returns must be called to release the listeners.
 */
import { oneAtATime } from '../../shared/answers/one-at-a-time';
import { getText } from '../../shared/lang';
import { text } from '../../shared/values/read';
import { type ToastCloser, toast } from '../../shared/widgets/toast';
import { inDesktop } from '../desktop';
import { event } from '../event/bus';
import { store } from '../store';
import { type Offer, readFeed } from './feed';
import { isWanted, offer } from './offer';
import { prompt, tell } from './prompt';

const POLL_MS = 600_000;
const INSTALLED = 'ok';

declare global {
  interface Window {
    _wvq_install_log?: unknown;
  }
}

/** The package that was downloaded for the offered version. */
function packagePath(): string | undefined {
  const { downloadInfo, versionInfo } = store.state.file;
  // Looked up under the id of the offered version, such as new_dmg_9.0.0, so a package of another
  // version isn't taken for it.
  const info = versionInfo.needUpdate ? downloadInfo.get(String(versionInfo.fid)) : undefined;
  return info?.exist ? info.savePath : undefined;
}

/** Keeps the client up to date while it runs. Returns the end of it. */
export function startUpdater(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let closeReady: ToastCloser | undefined;
  let hasEnded = false;
  const stopPolling = () => clearTimeout(timer);

  const download = oneAtATime(async () => {
    const address = text(store.state.file.versionInfo.dmgUrl);
    if (!address) {
      void tell(getText('update.none', '没有可下载的更新。'));
      return;
    }
    // A check the user called for doesn't pass through poll(), so a poll may still be waiting
    // after he accepts.
    stopPolling();
    await inDesktop((host) => host.downloadURL(address));
  });

  const install = oneAtATime(async () => {
    const path = packagePath();
    if (!path) {
      void tell(getText('update.noPackage', '没有可安装的更新包。'));
      return;
    }
    // The list of downloads can outlast the file itself, so the host is asked before installing.
    if (!(await inDesktop((host) => host.pathExist(path)))) {
      store.action.file.deleteDownloadInfo(String(store.state.file.versionInfo.fid));
      void tell(
        getText('update.gone', '安装包“{text}”已被移动或删除，无法执行安装。', { text: path }),
      );
      return;
    }
    const answer = await inDesktop((host) => host.installUpdate({ archive_path: path }));
    if (window._wvq_install_log) console.log('安装指令执行结果：', answer);
    // Not awaited, so the install lock is free again while the question is open. No answer from
    // the host counts as a refusal too.
    if (answer !== INSTALLED) void offerAgain(text(answer) ?? '');
  });

  /** A package that was refused today is refused tomorrow: only another one helps. */
  async function offerAgain(reason: string): Promise<void> {
    const isAccepted = await prompt({
      title: getText('update.notice', '操作提示'),
      content: getText('update.refused', '安装失败：{text}', {
        text: reason || getText('error.unknown', '未知错误'),
      }),
      action: getText('update.again', '重新下载'),
    });
    if (isAccepted) void download();
  }

  function tellReady(): void {
    stopPolling();
    // Replaces an earlier toast, so that two completed downloads don't leave two of them.
    closeReady?.();
    const ready = getText('update.ready', '新版本({text})安装包下载成功。', {
      text: String(store.state.file.versionInfo.client_ver),
    });
    closeReady = toast.success({
      closable: true,
      content: (
        <>
          {ready}
          <button
            type="button"
            className="panel-link-default"
            onClick={() => {
              closeReady?.();
              void install();
            }}
          >
            {getText('update.install', '立即安装')}
          </button>
        </>
      ),
    });
  }

  /** Answers whether the user accepted an update, and nothing when there was none to ask about. */
  const check = oneAtATime(async (isPolling: boolean): Promise<boolean | undefined> => {
    // The lock holds from here until the dialog is answered: a check called for in the meantime
    // does nothing.
    const found = await readFeed(isPolling);
    if (!found?.needUpdate) {
      if (!isPolling) void tell(whyNone(found));
      return undefined;
    }
    // Only polling respects a skipped version.
    if (isPolling && !isWanted(found)) return undefined;
    const isAccepted = await offer(found, isPolling);
    if (isAccepted) void download();
    return isAccepted;
  });

  async function poll(): Promise<void> {
    stopPolling();
    const answer = await check(true);
    // Undefined means that nothing was offered, or that another check was still running, so the
    // next try comes in ten minutes. Either answer from the user ends the polling for this start.
    // The end mark matters because stopping during the check finds no timer to clear.
    if (answer === undefined && !hasEnded) timer = setTimeout(() => void poll(), POLL_MS);
  }

  const release = event.listen({
    checkUpdate: () => void check(false),
    downloadUpdate: () => void download(),
    installUpdate: () => void install(),
    downloadProgress: ({ fid, state }) => {
      // Downloads of other files report here as well. The test for an empty fid keeps two missing
      // ids from counting as equal.
      if (state === 'completed' && fid && fid === store.state.file.versionInfo.fid) tellReady();
    },
  });
  // The package may stem from an earlier run, but packagePath needs the feed's details, so it is
  // looked for only after the first poll.
  void poll().then(() => {
    if (packagePath() && !hasEnded) tellReady();
  });

  return () => {
    hasEnded = true;
    stopPolling();
    release();
  };
}

function whyNone(found: Offer | undefined): string {
  // No offer means that the feed failed or named no version. Otherwise readFeed has already stored
  // currentVer, which the other text shows.
  if (!found) return getText('update.failed', '获取版本升级信息失败。');
  const current = String(store.state.file.versionInfo.currentVer);
  return getText('update.newest', '当前已经是最新版本了（{text}）。', { text: current });
}

/*
 * Works out the menu's single update entry from the file store: while no newer version is known it
 * offers a check, otherwise the state of that version's download decides the step, and the
 * description is added to the tooltip.
 */
import { getText } from '../../shared/lang';
import { store } from '../store';

interface UpdateEntry {
  text: string;
  title: string;
  /** What the updater is asked to do; nothing while it is at work. */
  event?: 'checkUpdate' | 'downloadUpdate' | 'installUpdate';
}

/**
 * A running download is looked for first, so it hides an earlier finished one with the same fid.
 */
function nextStep(fid: string): UpdateEntry {
  const { downingInfo, downloadInfo } = store.state.file;
  const running = downingInfo.get(fid);
  if (running) {
    // 512 of 2048 bytes give 25. 0 of 0 gives NaN, which || turns into 0.
    const percent = Math.round((running.receivedBytes / running.totalBytes) * 100) || 0;
    return {
      text: getText('mainMenu.downloading', '新版下载中($0%)...', [percent]),
      title: getText('mainMenu.downloadingTip', '新版安装包正在下载中。'),
    };
  }
  if (downloadInfo.get(fid)?.exist) {
    return {
      text: getText('mainMenu.install', '安装更新'),
      title: getText('mainMenu.installTip', '点击安装已下载的新版。'),
      event: 'installUpdate',
    };
  }
  return {
    text: getText('mainMenu.download', '下载新版'),
    title: getText('mainMenu.downloadTip', '点击下载新版安装包。'),
    event: 'downloadUpdate',
  };
}

/** The menu's entry for a new version, whichever step comes next. */
export function updateEntry(): UpdateEntry {
  const { needUpdate, description, fid } = store.state.file.versionInfo;
  if (!needUpdate) {
    return {
      text: getText('mainMenu.check', '检查更新'),
      title: getText('mainMenu.checkTip', '检查是否有可升级版本'),
      event: 'checkUpdate',
    };
  }
  const entry = nextStep(String(fid));
  return { ...entry, title: `${entry.title}\n${'-'.repeat(19)}\n${description ?? ''}` };
}

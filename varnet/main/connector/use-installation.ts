import { useStable } from 'component-kit/use-stable';
import { useEffect, useRef, useState } from 'react';
import settings from '../../../settings.json';
import { useLatest } from '../../shared/answers/latest';
import { wait } from '../../shared/answers/wait';
import type { DownloadNews } from '../../shared/host/zx-funs/downloads';
import { bus, mainAction, mainState } from '../../shared/page';
import { text } from '../../shared/values/read';
import { inDesktop } from '../desktop';

/** Under this id the host notes the package. */
const PACKAGE = 'lintra_mac_latest';
/** So long each step can be read before the next one begins. */
const READING_MS = 300;

export type Step =
  | 'download'
  | 'asked'
  | 'running'
  | 'downloadFailed'
  | 'install'
  | 'installing'
  | 'installFailed'
  | 'installed';

export interface Installation {
  step: Step;
  percent?: number;
  /** Why the host didn't install the package. */
  reason?: string;
}

async function findPackage(): Promise<string | undefined> {
  const path = mainState()?.file.downloadInfo.get(PACKAGE)?.savePath;
  return path && (await inDesktop((host) => host.pathExist(path))) ? path : undefined;
}

/**
 * The address names the user's home folder in its hash, so the host saves the package there without
 * asking.
 */
async function packageAddress(): Promise<string | undefined> {
  const home = text(await inDesktop((host) => host.getHomePath()));
  return home && `${settings.connectorPackage}#fid=${PACKAGE}&path=${encodeURIComponent(home)}`;
}

/** Gets the connector's package, and has the host install it. */
export function useInstallation() {
  const [state, setState] = useState<Installation>({ step: 'download' });
  const latest = useLatest();
  /** Kept until an installation succeeds: a failed one is tried again with it. */
  const path = useRef<string>(undefined);

  const download = useStable(async () => {
    const counts = latest.start();
    setState({ step: 'asked' });
    await wait(READING_MS);
    const address = counts() ? await packageAddress() : undefined;
    if (!counts()) return;
    const isRunning = address && (await inDesktop((host) => host.downloadURL(address)));
    if (!isRunning && counts()) setState({ step: 'downloadFailed' });
  });

  const install = useStable(async () => {
    const counts = latest.start();
    setState({ step: 'installing' });
    await wait(READING_MS);
    if (!counts()) return;
    const pkgPath = path.current;
    const answer = pkgPath && (await inDesktop((host) => host.installLintra({ pkgPath })));
    if (!counts()) return;
    if (!pkgPath || answer !== 0) {
      setState({ step: 'installFailed', reason: text(answer) });
      return;
    }
    setState({ step: 'installed' });
    path.current = undefined;
    void inDesktop((host) => host.trashItem(pkgPath));
    mainAction()?.file.deleteDownloadInfo(PACKAGE);
  });

  const follow = useStable((progress: DownloadNews) => {
    const { fid, savePath, receivedBytes = 0, totalBytes = 0 } = progress;
    if (fid !== PACKAGE) return;
    if (progress.state === 'completed') {
      path.current = savePath;
      void install();
    } else if (progress.state === 'progressing') {
      const percent = Math.round((receivedBytes / totalBytes) * 100) || 0;
      setState({ step: 'running', percent });
    } else setState({ step: 'downloadFailed' });
  });

  useEffect(() => {
    void latest.use(findPackage(), (found) => {
      path.current = found;
      if (found) setState({ step: 'install' });
    });
    bus()?.on('downloadProgress', follow);
    return () => bus()?.off('downloadProgress', follow);
  }, [latest, follow]);

  return { ...state, download, install };
}

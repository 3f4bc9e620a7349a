/*
 * Shows the folder that downloads go to, with one button to choose another and one to open it. The
 * path is read from the login info in the store at each render, so as an observer the field
 * follows the store and keeps no copy of its own.
 */
import { Button, Input } from 'component-kit';
import { observer } from 'mobx-react';
import { getText } from '../../shared/lang';
import { inDesktop } from '../desktop';
import { store } from '../store';
import { showDownloads } from './dialogs';
import { Section } from './section';

export const DownloadFolder = observer(function DownloadFolder() {
  const title = getText('settings.downloads.title', '文件下载目录');
  // A missing path becomes an empty string: the field then shows "err", while its title stays
  // empty.
  const path = String(store.state.loginInfo.loginInfo.get('downloadPath') ?? '');
  return (
    <Section
      title={title}
      link={{ text: getText('downloads.title', '下载记录'), onClick: showDownloads }}
    >
      <div className="settings-row">
        <Input readOnly value={path || 'err'} title={path} aria-label={title} />
        <Button onClick={() => void store.action.loginInfo.chooseDownloadPath()}>
          {getText('settings.downloads.change', '更改')}
        </Button>
        <Button onClick={() => void inDesktop((host) => host.openFile(path))}>
          {getText('settings.downloads.open', '打开')}
        </Button>
      </div>
    </Section>
  );
});

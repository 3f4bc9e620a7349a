/*
 * Shows how far the connector's installation has come and offers the action that fits. The hook
 * holds the step and moves it on, also by news of the download; the panel only maps that step to a
 * label, a loading state and a click handler. When the host gives a reason for a failure, it
 * appears with a second way to download.
 */
import { Button } from 'component-kit';
import picture from '../../../look/pictures/connector.svg';
import settings from '../../../settings.json';
import { getText } from '../../shared/lang';
import { type Installation, type Step, useInstallation } from './use-installation';
import './connector.css';

const LABELS: Record<Step, string> = {
  download: '下载并安装',
  asked: '下载中，请稍候...',
  running: '下载中($0%)，请稍候...',
  downloadFailed: '下载失败，请重试',
  install: '安装',
  installing: '安装中，请稍候...',
  installFailed: '安装失败，请重试',
  installed: '安装成功，开启使用',
};

/**
 * The steps in which the host is at work; they have no entry in `next`, so a click does nothing.
 */
const BUSY: readonly Step[] = ['asked', 'running', 'installing'];

/**
 * The percent is meant for the $0 in the label of 'running'; other labels have no such place.
 */
const labelOf = ({ step, percent }: Installation): string =>
  getText(`connector.${step}`, LABELS[step], [percent]);

/** Leads through getting the connector, with one button that always does the next step. */
export function LintraInstallPanel({ onInstalled }: { onInstalled?: () => void }) {
  const { download, install, ...state } = useInstallation();
  const { step, reason } = state;
  // A failed step leads back to the action that failed, so a refused package is installed again
  // without a new download.
  const next: Partial<Record<Step, () => void>> = {
    download,
    downloadFailed: download,
    install,
    installFailed: install,
    installed: onInstalled,
  };
  return (
    <div className="install-plugin">
      <img src={picture} alt="" width="200" />
      <p>{getText('connector.why', '这个应用需要连接器插件，安装一次即可。')}</p>
      <Button type="primary" loading={BUSY.includes(step)} onClick={next[step]}>
        {labelOf(state)}
      </Button>
      {reason && (
        <p className="install-plugin-reason" role="alert">
          {reason}
          <button type="button" className="panel-link-default" onClick={download}>
            {getText('update.again', '重新下载')}
          </button>
        </p>
      )}
      <a
        className="panel-link-default"
        href={settings.connectorHelp}
        target="_blank"
        rel="noreferrer"
      >
        {getText('connector.help', '安装遇到问题')}
      </a>
    </div>
  );
}

/*
 * Draws the preferences that the desktop host keeps: zoom, start at login, cache and GPU use. Each
 * section reads a shared HostSettings and calls its methods on a click, holding no state itself.
 * What is shown changes only when HostSettings has taken an answer from the host, and the
 * observers then draw again.
 */
import { Dropdown, Menu } from 'component-kit';
import { observer } from 'mobx-react';
import { hasMacKeys } from '../../shared/host/mac-keys';
import { getText } from '../../shared/lang';
import { fileSizeFromat } from '../../shared/shared-utils';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { clickToEnable } from './alerts';
import type { HostSettings } from './host-settings';
import { CheckLine, Section } from './section';

interface Props {
  host: HostSettings;
}

const NO_ZOOM = 100;

/**
 * 100 gives "100%" with the mark for the default, 110 just "110%". The menu items and the button
 * share it, so both name a zoom alike.
 */
const zoomText = (percent: number): string =>
  percent === NO_ZOOM
    ? `${percent}%${getText('settings.zoom.standard', '（默认）')}`
    : `${percent}%`;

/**
 * The current zoom is in winZooms even when it is no standard one, so the menu has an item to mark
 * as selected. Menu keys are strings, hence String() around the number.
 */
export const WindowZoom = observer(function WindowZoom({ host }: Props) {
  const title = getText('settings.zoom.title', '窗口缩放');
  const key = hasMacKeys() ? 'Cmd' : 'Ctrl';
  // The key's name fills "$0" in all three places, as in "Ctrl +", "Ctrl -" and "Ctrl 0".
  const keys = getText('settings.zoom.keys', '放大：“$0 +”、缩小：“$0 -”、还原：“$0 0”', [key]);
  return (
    <Section title={title}>
      <Dropdown
        trigger="click"
        overlay={
          <Menu selectedKeys={[String(host.winZoomFactor)]}>
            {host.winZooms.map((percent) => (
              <Menu.Item key={percent} onClick={() => host.setZoom(percent)}>
                {zoomText(percent)}
              </Menu.Item>
            ))}
          </Menu>
        }
      >
        <button type="button" className="field settings-select" aria-label={title}>
          {zoomText(host.winZoomFactor)}
          <SvgIcon type="xiala" />
        </button>
      </Dropdown>
      <p className="hint">
        {getText('settings.zoom.shortcuts', '缩放快捷键')} {keys}
      </p>
    </Section>
  );
});

/**
 * The click only asks the host; the box changes once the host's answer is in openAtLogin.
 */
export const OpenAtLogin = observer(function OpenAtLogin({ host }: Props) {
  return (
    <Section title={getText('settings.openAtLogin.title', '开机启动')}>
      <CheckLine
        checked={host.openAtLogin}
        title={clickToEnable(host.openAtLogin)}
        onClick={() => host.switchOpenAtLogin()}
      >
        {getText('settings.openAtLogin.label', '启用开机启动')}
      </CheckLine>
    </Section>
  );
});

/**
 * The size is held in bytes and formatted here. clearCache reads it again afterwards, so the
 * figure follows without a step in this component.
 */
export const Cache = observer(function Cache({ host }: Props) {
  return (
    <Section title={getText('settings.cache.title', '缓存数据')}>
      <p>
        {getText('settings.cache.size', '当前缓存数据量为：')}
        {fileSizeFromat(host.cacheSize)}
        {getText('settings.cache.youCan', '，您可以')}
        <button type="button" className="panel-link-default" onClick={() => void host.clearCache()}>
          {getText('settings.cache.clear', '点击这里进行清理')}
        </button>
        {getText('settings.cache.end', '。')}
      </p>
      <p className="hint">
        {getText(
          'settings.cache.note',
          '(Pellin使用过程中产生的临时缓存，清理不会影响Pellin正常使用)',
        )}
      </p>
    </Section>
  );
});

/**
 * The box is the reverse of the title: ticked means that acceleration is off. So clickToEnable
 * gets the opposite of checked, the state of the acceleration itself.
 */
export const Gpu = observer(function Gpu({ host }: Props) {
  const note = host.isDisableGpu
    ? getText('settings.gpu.isOff', '（如果遇到大屏或动画帧率低，可去掉勾选；重启生效)')
    : getText('settings.gpu.isOn', '（如果遇到花屏、卡住，可尝试勾选；重启生效)');
  return (
    <Section title={getText('settings.gpu.title', 'GPU加速')}>
      <CheckLine
        checked={host.isDisableGpu}
        title={clickToEnable(!host.isDisableGpu)}
        note={note}
        onClick={() => host.switchGpu()}
      >
        {getText('settings.gpu.label', '禁用GPU加速')}
      </CheckLine>
    </Section>
  );
});

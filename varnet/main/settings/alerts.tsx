import { useState } from 'react';
import { getText } from '../../shared/lang';
import zxFuns from '../../shared/zx-funs';
import { CheckLine, Section } from './section';

export const clickToEnable = (isOn: boolean): string =>
  isOn
    ? getText('settings.clickToDisable', '点击禁用')
    : getText('settings.clickToEnable', '点击启用');

export function Alerts() {
  const [isClosed, setClosed] = useState(zxFuns.getNotifyClosed);
  const [isSilent, setSilent] = useState(zxFuns.getNotifySilent);
  const switchSound = () => {
    zxFuns.setNotifySilent(!isSilent);
    setSilent(!isSilent);
  };
  const switchNotices = () => {
    zxFuns.setNotifyClosed(!isClosed);
    setClosed(!isClosed);
  };
  return (
    <Section title={getText('settings.alerts.title', '消息提醒')}>
      <CheckLine checked={!isSilent} title={clickToEnable(!isSilent)} onClick={switchSound}>
        {getText('settings.alerts.sound', '启用新消息提示音')}
      </CheckLine>
      {'Notification' in window && (
        <CheckLine checked={!isClosed} title={clickToEnable(!isClosed)} onClick={switchNotices}>
          {getText('settings.alerts.desktop', '启用新消息桌面通知')}
        </CheckLine>
      )}
    </Section>
  );
}

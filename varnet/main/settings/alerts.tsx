/*
 * Offers the switches for the sound and the desktop notice of new messages. The host stores both
 * the other way round, as silent and closed, so the boxes show the negated value. A click writes
 * the new value to the host and to the local state, which only draws it.
 */
import { useState } from 'react';
import zxFuns from '../../shared/host/zx-funs';
import { getText } from '../../shared/lang';
import { CheckLine, Section } from './section';

export const clickToEnable = (isOn: boolean): string =>
  isOn
    ? getText('settings.clickToDisable', '点击禁用')
    : getText('settings.clickToEnable', '点击启用');

export function Alerts() {
  // The getter is passed, not called: React runs it once, for the first render.
  const [notifyClosed, setNotifyClosed] = useState(zxFuns.getNotifyClosed);
  const [notifySilent, setNotifySilent] = useState(zxFuns.getNotifySilent);
  const switchSound = () => {
    zxFuns.setNotifySilent(!notifySilent);
    setNotifySilent(!notifySilent);
  };
  const switchNotices = () => {
    zxFuns.setNotifyClosed(!notifyClosed);
    setNotifyClosed(!notifyClosed);
  };
  return (
    <Section title={getText('settings.alerts.title', '消息提醒')}>
      <CheckLine checked={!notifySilent} title={clickToEnable(!notifySilent)} onClick={switchSound}>
        {getText('settings.alerts.sound', '启用新消息提示音')}
      </CheckLine>
      {'Notification' in window && (
        <CheckLine
          checked={!notifyClosed}
          title={clickToEnable(!notifyClosed)}
          onClick={switchNotices}
        >
          {getText('settings.alerts.desktop', '启用新消息桌面通知')}
        </CheckLine>
      )}
    </Section>
  );
}

/*
 * Shows next to a person's name an icon for each device in use, or the time of the last login if
 * there is none, or nothing. The status is requested when the component mounts and whenever the
 * uid changes. The answer passes through readStatus, which reduces it to the devices and the time
 * held in state, and rendering picks between them.
 */
import dayjs from 'dayjs';
import { useEffect, useState } from 'react';
import { useLatest } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { mainAction } from '../../../shared/page';
import { list, number, type Rec, record, table, text } from '../../../shared/values/read';
import { SvgIcon } from '../../../shared/widgets/svg-icon';

const COMPUTER = 'icondiannaozaixian';
const AWAY = '2';

interface Device {
  name: string;
  icon: string;
}

/**
 * Stands in for a code missing from the table. Its empty name makes the hint fall back to the text
 * for an unknown device.
 */
const UNKNOWN: Device = { name: '', icon: COMPUTER };

/** By the server's code. */
const DEVICES = table<Device>({
  1: { name: 'Windows', icon: COMPUTER },
  2: { name: 'Mac', icon: COMPUTER },
  3: { name: 'Android', icon: 'iconshoujizaixian' },
  4: { name: 'iOS', icon: 'iconshoujizaixian' },
  5: { name: 'Web', icon: COMPUTER },
  6: { name: 'WebServer', icon: COMPUTER },
  7: { name: 'WebManager', icon: COMPUTER },
  8: { name: 'AndroidPad', icon: 'iconpad' },
  9: { name: 'iPad', icon: 'iconipad' },
});

const STATES = ['离线', '在线', '离开', '忙碌', '马上回来'];

/**
 * The code is a place in the list, counted from 0: '2' gives the third text, 离开. A code beyond the
 * end gives the text for an unknown state.
 */
const stateName = (code: string): string =>
  getText('onlineStatus.states', STATES)[Number(code)] ??
  getText('onlineStatus.unknownState', '未知状态');

interface Status {
  devices: { device: Device; state: string }[];
  /** Milliseconds, or 0. */
  lastLogin: number;
}

/**
 * Only the first status is read, since just one uid was asked about. Devices in state '0', or
 * without any state, are left out, so a list of such devices alone leads on to the last login.
 */
function readStatus(answer: Rec = {}): Status {
  const status = record(list(answer.status_list)[0]);
  const devices = list(status.dev_status_list)
    .map(record)
    .map(({ dev, status }) => ({
      device: DEVICES[text(dev) ?? ''] ?? UNKNOWN,
      state: text(status) ?? '0',
    }))
    .filter(({ state }) => state !== '0');
  // The server counts in seconds: 1700000000 becomes 1700000000000. A 0 stays 0, which rendering
  // takes as no time known.
  return { devices, lastLogin: number(status.usr_last_login_time) * 1000 };
}

/** On which devices somebody can be reached, or when he was last seen. Asked once for each `key`. */
export function OnlineStatus({ uid }: { uid: string }) {
  const [{ devices, lastLogin }, setStatus] = useState<Status>({ devices: [], lastLogin: 0 });
  const latest = useLatest();
  useEffect(() => {
    const asked = mainAction()?.userInfo.getUserStatus([uid]);
    // The spread turns an answer of null or undefined into an empty record, which readStatus can
    // take apart without throwing.
    if (asked) void latest.use(asked, (answer) => setStatus(readStatus({ ...answer })));
  }, [uid, latest]);

  if (devices.length > 0) {
    return (
      <span className="online-status">
        {devices.map(({ device: { name, icon }, state }, index) => {
          // For Windows in state '1' the whole hint is "Windows端-在线". It matters most for a device
          // in state AWAY, whose icon no longer tells what it is.
          const shown = name || getText('onlineStatus.unknownDevice', '未知');
          const hint = `${shown}${getText('onlineStatus.device', '端-')}${stateName(state)}`;
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: they never change
            <span key={index} className={state === AWAY ? 'is-away' : undefined} title={hint}>
              <SvgIcon type={state === AWAY ? 'iconlixian' : icon} />
            </span>
          );
        })}
      </span>
    );
  }
  if (!lastLogin) return null;
  const at = dayjs(lastLogin).format('YYYY-MM-DD HH:mm');
  return (
    <small className="last-login">{getText('onlineStatus.lastLogin', '最后登录时间：') + at}</small>
  );
}

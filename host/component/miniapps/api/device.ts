import { arch } from 'node:os';
import { app as client, screen } from 'electron';
import { system } from '../../../system';
import { getMD5 } from '../digest';
import type { Handlers } from './handler';

export const device: Handlers = {
  'device.local.getLang': () => ({ lang: client.getSystemLocale() }),
  'device.base.getSystemInfo': (_data, { startParams }) => systemInfo(startParams.client_ver),
  /** The id itself would let apps act as this client. */
  'device.base.getUUID': (_data, { startParams }) => ({
    uuid: getMD5(startParams.clientUmid),
  }),
};

function systemInfo(version: string) {
  const { size, scaleFactor } = screen.getPrimaryDisplay();
  return {
    scalling: scaleFactor,
    screenWidth: size.width * scaleFactor,
    screenHeight: size.height * scaleFactor,
    brand: '',
    model: '',
    language: client.getSystemLocale(),
    version,
    netInfo: 'wifi',
    operatorType: '',
    SDKVersion: '2.0.0',
    platform: system.isMac ? 'Mac' : 'Win',
    // Apps know it under this name, though it is the display's shape.
    pixelRatio: (size.width / size.height).toFixed(1),
    cpu: arch(),
    system: system.release,
  };
}

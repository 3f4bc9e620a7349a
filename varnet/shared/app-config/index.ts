/*
 * Works out once, on loading, the device type, id and version that the client declares, and passes
 * on the constants and the page's configuration.
 */
import { deviceUmid } from '../page/client-id';
import { packConfig } from './pack-config';

export { getUuid as getTransId } from '../page/client-id';
export * from './constants';
export { type PackConfig, packConfig } from './pack-config';

/**
 * In a plain browser both flags are false, which leaves "5".
 */
function deviceType(): string {
  if (packConfig.isWindows) return '1';
  return packConfig.isMac ? '2' : '5';
}

/** How this client declares itself with every request. */
const defaultConfig = {
  dev_type: deviceType(),
  client_umid: deviceUmid(),
  client_ver: window.versions?.client || packConfig.client_ver,
  login_away_type: '1',
};

export default defaultConfig;

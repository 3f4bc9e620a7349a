import clientIdentity from '../../../shared/app-config';
import { companyConfig, mainState } from '../../../shared/page';
import { record, text } from '../../../shared/values/read';
import { isStranger } from '../../trust';
import { type AppBridge, anyone, type Group } from '../types';

const isDark = () => window.matchMedia('(prefers-color-scheme: dark)').matches;

export const device = (app: AppBridge): Group => ({
  getConfig: anyone(async (_data, other) => {
    const isKnown = !(await isStranger(app, other));
    const { dev_type, client_umid, client_ver } = clientIdentity;
    const { water_mark } = record(record(companyConfig()).corp_conf);
    return {
      addr_conf: isKnown ? mainState()?.loginInfo.loginInfo.get('addrConf') : {},
      dev_type,
      client_umid: isKnown ? client_umid : '',
      client_ver,
      watermark_exists: String(text(water_mark) === '1'),
      theme: isDark() ? 'dark' : 'light',
      themeKey: mainState()?.mainInfo.themeKey,
    };
  }),
});

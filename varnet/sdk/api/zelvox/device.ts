import clientIdentity from '../../../shared/app-config';
import { companyConfig, mainState } from '../../../shared/page';
import { record, text } from '../../../shared/read';
import type { Group } from '../types';

const isDark = () => window.matchMedia('(prefers-color-scheme: dark)').matches;

export const device: Group = {
  getConfig() {
    const { dev_type, client_umid, client_ver } = clientIdentity;
    const { water_mark } = record(record(companyConfig()).corp_conf);
    return {
      addr_conf: mainState()?.loginInfo.loginInfo.get('addrConf'),
      dev_type,
      client_umid,
      client_ver,
      watermark_exists: String(text(water_mark) === '1'),
      theme: isDark() ? 'dark' : 'light',
      themeKey: mainState()?.mainInfo.themeKey,
    };
  },
};

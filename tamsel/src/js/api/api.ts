import { version } from '../../../package.json';
import { getConfig } from '../util/widget/description';
import { ajax } from '../util/widget/run';
import { type AddrConf, Const } from './const';
import type { Fields } from './endpoints';
import { monitor } from './monitor';

const addressOf = (record: unknown): unknown =>
  typeof record === 'object' && record !== null ? Reflect.get(record, 'address') : undefined;

function setAddrTypeUrl(address?: AddrConf | string, type?: string): void {
  if (typeof address === 'string') {
    if (type) Const.addrTypeUrl[type] = address;
    return;
  }
  if (!address) return;
  const first = (list: string): string => {
    const records = address[list];
    if (!records?.length) throw new Error(`The address table has no ${list}`);
    return String(addressOf(records[0]) ?? '');
  };
  const addresses = { client: first('web_client'), open: first('web_open'), go: first('web_go') };
  Object.assign(Const.addrTypeUrl, addresses);
  Const.addrConf = address;
}

/** Puts addresses in place of their names: "<web_client>/file" becomes "https://im.example.org/file". */
function preprocessUrl(text: string, table: AddrConf = Const.addrConf): string {
  return text.replace(/<([^>]+)>/g, (whole, name: string) => {
    const first = table[name]?.[0];
    const address = Array.isArray(first) ? first[0] : (addressOf(first) ?? first);
    return typeof address === 'string' ? address : whole;
  });
}

/** The library as pages know it. */
export const Tamsel = {
  ajax,
  fetch: ajax,
  setFetch(client: unknown): void {
    Const.fetch = client;
  },
  /** Fields of all requests, or of those of a level: "audit", "audit.tree" or "audit.tree.getDept". */
  setData(data: Fields, level?: string): void {
    if (level) Const.keyData[level] = data;
    else Const.data = data;
  },
  setUrl(address: string, level?: string): void {
    if (level) Const.keyUrl[level] = address;
    else Const.url = address;
  },
  setAddrTypeUrl,
  addCustomConfig(key: string, value: unknown): void {
    if (key) Const.customConfig[key] = value;
  },
  setConfig(options: Fields, level?: string): void {
    if (level) Const.keyAjaxConfig[level] = options;
    else Const.ajaxConfig = options;
  },
  getConfig,
  getData: async (key: string): Promise<Fields> => (await getConfig(key)).data,
  preprocessUrl,
  setFetchCb(hook: unknown): void {
    if (typeof hook === 'function') Const.fetchCb = (result) => hook(result);
  },
  version,
  monitor,
};
